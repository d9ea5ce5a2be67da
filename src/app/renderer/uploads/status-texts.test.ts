import { expect, test } from 'vitest';
import { uploadErrorText } from './status-texts';

test.each([
  ['HTTP 400: replay is damaged', 'Ballchasing refused this file: replay is damaged'],
  ['HTTP 503: HTTP 503', "Ballchasing didn't answer"],
  ['TypeError: fetch failed', "Ballchasing didn't answer"],
  ['rate limited (HTTP 429)', 'Ballchasing takes no more replays for now'],
])('"%s" is told as "%s"', (error, told) => {
  expect(uploadErrorText(error)).toBe(told);
});
