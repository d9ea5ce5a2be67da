import { expect, test } from 'vitest';
import { registryRunKey } from './windows-registry';

/** What reg.exe prints for one value. */
const printed = (name: string, type: string, data: string) =>
  `\r\nHKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Run\r\n    ${name}    ${type}    ${data}\r\n\r\n`;

test.each([
  ['020000000000000000000000', false],
  ['0300000063B1A52F3C0CDA01', true],
  [undefined, false],
])('an entry that starts at login, with %s in the list of switched-off ones, is off: %s', (approved, off) => {
  const runKey = registryRunKey(([, key, , name]) => {
    if (!key.includes('StartupApproved'))
      return printed(name, 'REG_SZ', '"C:\\My Apps\\Veldane.exe" --minimized');
    if (!approved) throw new Error('reg.exe: the value is missing');
    return printed(name, 'REG_BINARY', approved);
  });
  expect(runKey.command('Veldane App')).toBe('"C:\\My Apps\\Veldane.exe" --minimized');
  expect(runKey.disabled('Veldane App')).toBe(off);
});
