import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { migrateCoachData } from './migrate-coach-data';

let folder: string;
const path = (...parts: string[]) => join(folder, ...parts);
const write = (name: string, text = name) => {
  mkdirSync(dirname(path(name)), { recursive: true });
  writeFileSync(path(name), text);
};
const read = (name: string) => readFileSync(path(name), 'utf8');
const lock = { heartbeat: () => 'ok' as const, release: () => {} };
const migrate = (takeLock = () => lock) =>
  migrateCoachData(
    {
      dataDir: path('data'),
      cacheDir: path('cache'),
      settingsFile: path('data/analysis-settings.json'),
      migrateFrom: path('old'),
    },
    { now: () => new Date('2026-11-22T09:00:00Z'), takeLock },
  );

beforeEach(() => {
  folder = madeFolder();
});

test('an old cache and its settings are copied once', () => {
  write('old/data/analysis-cache/library.jsonl');
  write('old/data/analysis-cache/notes.json');
  write('old/data/analysis-settings.json');
  write('cache/library.jsonl.1.migrating');
  expect(migrate()).toEqual({ copied: 2 });
  expect(readdirSync(path('cache'))).toEqual(['library.jsonl']);
  expect(JSON.parse(read('data/migrated.json'))).toEqual({
    migratedAt: '2026-11-22T09:00:00.000Z',
    from: path('old'),
    copied: 2,
  });
  expect(migrate()).toEqual({ copied: 0, reason: 'already-migrated' });
});

test('the oldest cache has a file for each replay', () => {
  for (const name of ['a.json', 'b.json', 'index.json', 'notes.txt'])
    write(`old/data/analysis-cache/${name}`);
  expect(migrate()).toEqual({ copied: 2 });
  expect(readdirSync(path('cache'))).toEqual(['a.json', 'b.json']);
});

test('newer settings stay, and that counts as done', () => {
  write('old/data/analysis-settings.json');
  write('data/analysis-settings.json', 'newer');
  expect(migrate()).toEqual({ copied: 0, reason: 'nothing-to-copy' });
  expect(read('data/analysis-settings.json')).toBe('newer');
  expect(migrate().reason).toBe('already-migrated');
});

test('another app that copies is left alone, and the next start tries again', () => {
  write('old/data/analysis-settings.json');
  const held = () => {
    throw new Error('held');
  };
  expect(migrate(held)).toEqual({ copied: 0, reason: 'busy' });
  expect(migrate()).toEqual({ copied: 1 });
});

test('without an old checkout nothing is made', () => {
  expect(migrate()).toEqual({ copied: 0, reason: 'nothing-to-copy' });
  expect(readdirSync(folder)).toEqual([]);
});
