import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, sep } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { mayBeShortPath, type ReplayWatch, replayEventName, scanFolders, watchReplays } from './replay-watch';

describe('a real folder', () => {
  let dir: string;
  let watch: ReplayWatch | undefined;
  beforeEach(() => {
    dir = join(mkdtempSync(join(tmpdir(), 'veldane-watch-')), 'Demos');
    mkdirSync(join(dir, 'scrims'), { recursive: true });
  });
  afterEach(() => {
    watch?.close();
    rmSync(join(dir, '..'), { recursive: true });
  });

  it('tells of replays saved in it and one folder deeper, also in a folder made or renamed later', async () => {
    const told = new Set<string>();
    watch = watchReplays(dir, name => told.add(name));
    const save = async (...name: string[]) => {
      writeFileSync(join(dir, ...name), 'replay');
      await vi.waitFor(() => expect(told).toContain(name.join(sep)));
    };
    await save('a.replay');
    await save('scrims', 'b.replay');

    renameSync(join(dir, 'scrims'), join(dir, 'league'));
    await vi.waitFor(async () => {
      writeFileSync(join(dir, 'league', 'c.replay'), 'replay');
      expect(told).toContain(join('league', 'c.replay'));
    });
    writeFileSync(join(dir, 'notes.txt'), '');
    await save('d.replay');
    expect([...told].filter(name => name.endsWith('.txt'))).toEqual([]);
  });
});

describe('a folder of the player with many sub-folders', () => {
  function watchMade(subfolders: string[]) {
    const watched = new Map<
      string,
      { listener: (event: string, name: string | null) => void; fail: () => void }
    >();
    const appeared: string[] = [];
    const files = {
      canWatchRecursively: true,
      subfolders: () => subfolders,
      isDirectory: (path: string) => !path.endsWith('gone'),
      resolve: (dir: string) => dir,
      watch(path: string, _: unknown, listener: (event: string, name: string | null) => void) {
        const watcher = {
          close: () => watched.delete(path),
          on: (_: 'error', fail: () => void) => watched.set(path, { listener, fail }),
        };
        return watcher;
      },
    };
    const watch = watchReplays('replays', () => {}, { onSubfolder: name => appeared.push(name) }, files);
    return {
      watch,
      watched,
      appeared,
      event: (name: string) => watched.get('replays')!.listener('rename', name),
    };
  }

  it('watches 32 of them and counts the rest, system folders aside', () => {
    const names = Array.from({ length: 40 }, (_, index) => `folder ${index}`);
    const { watch, watched, appeared, event } = watchMade(['$RECYCLE.BIN', ...names]);
    expect(watched.size).toBe(33);
    expect(watch.unwatched).toBe(8);

    event('folder 40');
    expect(watch.unwatched).toBe(9);
    expect(appeared).toEqual(['folder 40']);

    watch.close();
    expect(watched.size).toBe(0);
  });

  it('lets go of a sub-folder that is gone or whose watch failed, and takes it up when it is back', () => {
    const { watched, event } = watchMade(['gone', 'scrims']);
    const scrims = join('replays', 'scrims');
    event('gone');
    watched.get(scrims)!.fail();
    expect([...watched.keys()]).toEqual(['replays']);
    event('scrims');
    expect([...watched.keys()]).toEqual(['replays', scrims]);
  });
});

it("refuses a folder whose short name can't be written out", () => {
  expect(mayBeShortPath('C:\\Users\\ANNAMA~1\\Demos')).toBe(true);
  const missing = join(tmpdir(), 'ANNAMA~1', 'Demos');
  expect(() => watchReplays(missing, () => {})).toThrow(
    /could not be resolved to its long path \(ENOENT.*not watched/,
  );
});

it.each([
  ['a.replay', 'a.replay'],
  ['scrims\\A.REPLAY', `scrims${sep}A.REPLAY`],
  ['x/y/a.replay', undefined],
  ['../a.replay', undefined],
  ['a.replay.tmp', undefined],
  [null, undefined],
])('takes the event of %s as the replay %s', (fileName, replay) => {
  expect(replayEventName(fileName)).toBe(replay);
});

it('scans the first folder even when it is missing', () => {
  expect(scanFolders(['a', 'b', 'c'], dir => dir === 'b')).toEqual(['a', 'b']);
});
