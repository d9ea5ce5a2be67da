import type { BigIntStats } from 'node:fs';
import { expect, test } from 'vitest';
import { isOneFile } from './one-file';

const seen = { dev: 0x5a3e_0001_84c1_70f2n, ino: 7n } as BigIntStats;

test.each([
  ['as it is open', { dev: 0x84c1_70f2n }, true],
  ['on another drive', { dev: 0x5a3e_0001_84c1_70f3n }, false],
  ['beside it', { ino: 8n }, false],
])('a file is told from the one %s', (_, change, isOne) => {
  expect(isOneFile(seen, { ...seen, ...change } as BigIntStats)).toBe(isOne);
});
