import { expect, test } from 'vitest';
import { makeRegQuery, registryRunKey } from './windows-registry';

/** What reg.exe exports of a key with these values, one of them in a key below it too. */
const exported = (key: string, ...values: string[]) =>
  [
    '\ufeffWindows Registry Editor Version 5.00',
    '',
    `[${key}]`,
    ...values,
    '',
    `[${key}\\Apps]`,
    '"Id"="1"',
    '',
  ].join('\r\n');

test.each([
  ['SteamPath', 'd:/Игры/steam'],
  ['Quoted', '"C:\\My Apps\\Veldane.exe" --minimized'],
  ['Personal', '%USERPROFILE%\\Документы'],
  ['Empty', undefined],
  ['Id', undefined],
])('the value %s is %s', async (name, text) => {
  const query = makeRegQuery(async key =>
    exported(
      key,
      '"SteamPath"="d:/Игры/steam"',
      '"Quoted"="\\"C:\\\\My Apps\\\\Veldane.exe\\" --minimized"',
      '"Personal"=hex(2):25,00,55,00,53,00,45,00,52,00,50,00,52,00,4f,00,46,00,49,00,\\',
      '  4c,00,45,00,25,00,5c,00,14,04,3e,04,3a,04,43,04,3c,04,35,04,3d,04,42,04,4b,\\',
      '  04,00,00',
      '"Empty"=""',
    ),
  );
  expect(await query('HKCU\\Software', name)).toBe(text);
});

test('a registry tool that never answers is not waited for', async () => {
  const query = makeRegQuery(() => new Promise(() => {}), 1);
  expect(await query('HKCU\\Software', 'Personal')).toBeUndefined();
});

test.each([
  ['hex:02,00,00,00,00,00,00,00,00,00,00,00', false],
  ['hex:03,00,00,00,63,b1,a5,2f,3c,0c,da,01', true],
  [undefined, false],
])('an entry that starts at login, with %s in the list of switched-off ones, is off: %s', (approved, off) => {
  const runKey = registryRunKey(key => {
    if (!key.includes('StartupApproved')) return exported(key, '"Veldane App"="C:\\\\Veldane.exe"');
    if (!approved) throw new Error('reg.exe: the key is missing');
    return exported(key, `"Veldane App"=${approved}`);
  });
  expect(runKey.command('Veldane App')).toBe('C:\\Veldane.exe');
  expect(runKey.disabled('Veldane App')).toBe(off);
});
