import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { madeFolder } from '../shared/made-folder';
import { legacyPaths, migrateLegacyStore, storePaths } from './store-files';

let folder: string;
let store: string;
let old: string;
beforeEach(() => {
  folder = madeFolder();
  store = join(folder, 'store');
  old = join(folder, 'old');
  mkdirSync(store);
  mkdirSync(join(old, 'data'), { recursive: true });
});
const marker = () => JSON.parse(readFileSync(storePaths(store).migrated, 'utf8'));

test("an old checkout's files are taken over once, never over newer ones", () => {
  writeFileSync(legacyPaths(old).ledger, 'old history');
  writeFileSync(legacyPaths(old).env, 'old settings');
  writeFileSync(storePaths(store).env, 'new settings');
  writeFileSync(join(store, '.env.77.migrating'), 'half a cop');

  expect(migrateLegacyStore(store, old)).toEqual([storePaths(store).ledger]);
  expect(marker()).toMatchObject({ from: old, copied: ['upload-ledger.json'] });
  expect(readFileSync(storePaths(store).env, 'utf8')).toBe('new settings');
  expect(existsSync(join(store, '.env.77.migrating'))).toBe(false);

  rmSync(storePaths(store).ledger);
  expect(migrateLegacyStore(store, old)).toEqual([]);
});

test('a copy that fails is tried again the next time', () => {
  mkdirSync(legacyPaths(old).ledger);
  expect(() => migrateLegacyStore(store, old)).toThrow();
  expect(existsSync(storePaths(store).migrated)).toBe(false);
});
