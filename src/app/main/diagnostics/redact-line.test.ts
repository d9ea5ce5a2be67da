import { expect, test } from 'vitest';
import { redactLine } from './redact-line';

const profile = 'C:\\Users\\Player One\\';

test.each([
  ['c:\\users\\player one\\x', '%USERPROFILE%\\x'],
  ['C:/Users/Player%20One/x', '%USERPROFILE%/x'],
  ['"C:\\\\Users\\\\Player One\\\\Saved Games"', '"%USERPROFILE%\\\\Saved Games"'],
  ['C:\\Users\\PLAYER~1\\AppData', '%USERPROFILE%\\AppData'],
  ['D:\\OneDrive - Example Org\\Documents', 'D:\\OneDrive - [org]\\Documents'],
  ['file:///D:/OneDrive%20-%20Example/x', 'file:///D:/OneDrive%20-%20[org]/x'],
  ['D:\\Users\\player one\\x', 'D:\\Users\\%USERNAME%\\x'],
  ["annual, but Ann's replays", "annual, but %USERNAME%'s replays"],
  ['the key is s3cr, not s3c', 'the key is [REDACTED], not s3c'],
  ['sent s3cret-key', 'sent [REDACTED]'],
])('%s', (line, logged) => {
  expect(redactLine(line, { profile, user: 'ann', secrets: ['s3c', 's3cr', 's3cret-key'] })).toBe(logged);
});

test('a profile of a few characters would match half the log, so it stays', () => {
  expect(redactLine('/ab/c and C:\\Users\\PLAYER~1', { profile: '/ab/' })).toBe(
    '/ab/c and C:\\Users\\PLAYER~1',
  );
});
