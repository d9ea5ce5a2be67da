import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { madeFolder } from '../../shared/made-folder';
import { type PlaceDisk, placeProblem } from './save-place';

const GAME = 'C:\\Users\\Ann\\Documents\\My Games\\Rocket League';

/** A Windows computer with the game also on drive D, and its documents also reached as drives S and T. */
const windows: PlaceDisk = {
  platform: 'win32',
  exists: async path => path === 'D:\\Play\\RL\\Binaries\\Win64\\RocketLeague.exe',
  async realpath(folder) {
    if (folder.startsWith('X:')) throw new Error('no such drive');
    return folder.replace('S:\\', `${GAME}\\`).replace('N:', '\\\\server\\share');
  },
  identity: async folder => (folder === GAME || folder === 'T:\\games' ? '7:42' : `7:${folder}`),
};
const check = (path: string, allowNetwork?: boolean) =>
  placeProblem(path, { gameFolders: [GAME], allowNetwork }, windows);

test.each([
  ['C:\\Users\\Ann\\Documents\\sheet.txt', undefined],
  ['C:\\Users\\Ann\\Documents\\My Games\\Rocket League notes\\sheet.txt', undefined],
  ['c:/users/ann/documents/my games/rocket league/sheet.txt', 'refused'],
  ['E:\\Old\\TAGame\\sheet.txt', 'refused'],
  ['D:\\SteamLibrary\\steamapps\\common\\RocketLeague\\sheet.txt', 'refused'],
  ['D:\\SteamLibrary\\steamapps\\compatdata\\252950\\pfx\\sheet.txt', 'refused'],
  ['D:\\Play\\RL\\Notes\\2026\\sheet.txt', 'refused'],
  ['S:\\sheet.txt', 'refused'],
  ['T:\\games\\more\\sheet.txt', 'refused'],
  ['C:sheet.txt', 'refused'],
  ['C:\\sheet.txt:hidden', 'badName'],
  ['//server/share/sheet.txt', 'network'],
  ['\\\\?\\C:\\sheet.txt', 'network'],
  ['N:\\sheet.txt', 'network'],
  ['X:\\sheet.txt', 'unchecked'],
])('%s: %s', async (path, problem) => {
  expect(await check(path)).toBe(problem);
});

test('where the network will do, the game is still left alone', async () => {
  expect(await check('N:\\sheet.txt', true)).toBeUndefined();
  expect(await check('\\\\server\\share\\TAGame\\sheet.txt', true)).toBe('refused');
});

test('a link into the game is seen through on the real disk', async () => {
  const home = madeFolder();
  const game = join(home, 'Rocket League');
  mkdirSync(join(game, 'Notes'), { recursive: true });
  symlinkSync(join(game, 'Notes'), join(home, 'notes'), 'junction');
  const places = { gameFolders: [game] };
  expect(await placeProblem(join(home, 'notes', 'sheet.txt'), places)).toBe('refused');
  expect(await placeProblem(join(home, 'sheet.txt'), places)).toBeUndefined();
  expect(await placeProblem(join(home, 'missing', 'sheet.txt'), places)).toBe('unchecked');
});
