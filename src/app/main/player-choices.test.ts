import { linkSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { scriptedDialogs } from './native-dialogs';
import { playerChoices } from './player-choices';

vi.mock('electron', () => ({ dialog: {} }));

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'choices-'));
});
afterEach(() => rmSync(home, { recursive: true }));

const choices = (answers: Record<string, string>) => {
  writeFileSync(join(home, 'dialogs.json'), JSON.stringify(answers));
  return playerChoices({ dialogs: scriptedDialogs(home, () => {}), documentsDir: home });
};
const saveAs = (name: string, more = {}) =>
  choices({ 'Save stats as CSV': join(home, name), ...more }).saveCsv('stats.csv', 'a;b\n');

test('a saved CSV begins with the mark by which spreadsheets know its encoding', async () => {
  expect(await saveAs('stats')).toBe(join(home, 'stats.csv'));
  expect([...readFileSync(join(home, 'stats.csv'))].slice(0, 4)).toEqual([0xef, 0xbb, 0xbf, 0x61]);
  expect(await saveAs('other.CSV')).toBe(join(home, 'other.CSV'));
});

test('a file that the dialog did not ask about is replaced only with leave', async () => {
  writeFileSync(join(home, 'stats.csv'), 'old');
  expect(await saveAs('stats')).toBeUndefined();
  expect(readFileSync(join(home, 'stats.csv'), 'utf8')).toBe('old');
  expect(await saveAs('stats', { 'Replace file?': 'Replace' })).toBe(join(home, 'stats.csv'));
  expect(readFileSync(join(home, 'stats.csv'), 'utf8')).toBe('\uFEFFa;b\n');
});

test('the old file is replaced as a whole, never written into, so a failure can not cut it', async () => {
  writeFileSync(join(home, 'stats.csv'), 'old');
  linkSync(join(home, 'stats.csv'), join(home, 'the old file'));
  await saveAs('stats.csv');
  expect(readFileSync(join(home, 'the old file'), 'utf8')).toBe('old');
  expect(readdirSync(home).sort()).toEqual(['dialogs.json', 'stats.csv', 'the old file']);
});

test('a question without an answer is a no', async () => {
  expect(await choices({}).confirmDeleteHistory()).toBe(false);
  expect(await choices({ 'Delete match history?': 'Delete' }).confirmDeleteHistory()).toBe(true);
});
