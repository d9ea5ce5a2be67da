import { expect, test } from 'vitest';
import { loginTargetProblem } from './login-target';

const NETWORK = /on a network drive/;
const TEMPORARY = /runs from a temporary folder/;

test.each([
  ['C:\\Apps\\Veldane\\Veldane.exe', undefined],
  ['C:\\Apps\\veldane.EXE', undefined],
  ['\\\\server\\apps\\Veldane.exe', NETWORK],
  ['N:\\Veldane.exe', NETWORK],
  ['C:\\Apps\\Veldane (1).exe', /^this copy's exe was renamed\. Name it "Veldane\.exe" again/],
  ['C:\\Apps\\..\\Veldane.exe', /can't start this copy from where it is/],
  ['C:\\Gone\\Veldane.exe', /can't be found/],
  ['C:\\Users\\a\\AppData\\Local\\Temp\\zip\\Veldane.exe', TEMPORARY],
  ['C:\\Users\\longname\\AppData\\Local\\Temp\\zip\\Veldane.exe', TEMPORARY],
  ['C:\\Users\\a\\AppData\\Local\\Temperature\\Veldane.exe', undefined],
])('whether Windows can start %s at login', (exe, problem) => {
  const found = loginTargetProblem(exe, 'Veldane.exe', {
    exists: path => !path.startsWith('C:\\Gone'),
    realPath: path => path.replace('N:', '\\\\server\\apps').replace('LONGNA~1', 'longname'),
    tempDirs: [
      'C:\\Users\\a\\AppData\\Local\\Temp\\',
      undefined,
      'C:\\Users\\LONGNA~1\\AppData\\Local\\Temp',
    ],
  });
  if (problem) expect(found).toMatch(problem);
  else expect(found).toBeUndefined();
});
