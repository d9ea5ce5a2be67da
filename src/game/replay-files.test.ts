import { mkdirSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { madeFolder } from '../shared/made-folder';
import { latestReplayMtime, listReplayPaths, scanFolders } from './replay-files';
import { ReplayFolderScout } from './replay-folder-scout';

let dir: string;
beforeEach(() => {
  dir = madeFolder();
  for (const folder of ['scrims', 'scrims/old', 'folder.replay']) mkdirSync(join(dir, folder));
  for (const file of ['a.replay', 'notes.txt', 'scrims/B.REPLAY', 'scrims/old/c.replay']) {
    writeFileSync(join(dir, file), '');
  }
});

it('lists and counts replays in a folder and one folder deeper', async () => {
  expect((await listReplayPaths(dir)).sort()).toEqual([join(dir, 'a.replay'), join(dir, 'scrims/B.REPLAY')]);
  await expect(listReplayPaths(join(dir, 'missing'))).rejects.toThrow('ENOENT');

  const scout = new ReplayFolderScout();
  expect(await scout.replayCount(dir)).toBe(2);
  expect(await scout.replayCount(join(dir, 'missing'))).toBeUndefined();
});

it('takes the time of the newest replay, past one that cannot be examined', () => {
  utimesSync(join(dir, 'a.replay'), 50, 50);
  symlinkSync(join(dir, 'gone'), join(dir, 'broken.replay'), 'junction');
  expect(latestReplayMtime(dir)).toBe(50_000);
  expect(latestReplayMtime(join(dir, 'folder.replay'))).toBeUndefined();
});

it('scans the first folder even when it is missing', () => {
  expect(scanFolders(['a', 'b', 'c'], dir => dir === 'b')).toEqual(['a', 'b']);
});
