import { expect, it } from 'vitest';
import { systemExe } from './system-exe';

it.each([
  ['D:\\WINDOWS', true, 'C:\\Windows\\System32\\tasklist.exe'],
  ['D:\\WINDOWS', false, 'D:\\WINDOWS\\System32\\tasklist.exe'],
  ['%SystemDrive%\\Windows', false, 'C:\\Windows\\System32\\tasklist.exe'],
  ['\\\\server\\share', false, 'C:\\Windows\\System32\\tasklist.exe'],
  [undefined, false, 'C:\\Windows\\System32\\tasklist.exe'],
])('finds a system program with SystemRoot %s (there in the usual place: %s)', (SystemRoot, there, path) => {
  expect(systemExe('tasklist.exe', { SystemRoot }, () => there)).toBe(path);
});
