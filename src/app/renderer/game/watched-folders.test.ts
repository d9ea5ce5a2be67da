import { expect, test } from 'vitest';
import { watchedFolders } from './watched-folders';

const SAVE_IT =
  'Rocket League only writes a replay when you save it after a match (or with an auto-save plugin).';

/** Undefined stands for a folder that was not counted yet. */
const watched = (counts: Record<string, number | null | undefined>, replayDirAuto = true) =>
  watchedFolders({
    replayDirAuto,
    replayDirs: Object.keys(counts),
    replayFolders: Object.entries(counts).flatMap(([folder, replays]) =>
      replays === undefined ? [] : [{ folder, replays }],
    ),
  });

test('the player learns why there are no replays, and only once every folder has been counted', () => {
  expect(watched({ Demos: 0 })).toMatchObject({ hint: SAVE_IT });
  expect(watched({ Demos: 0, DemosEpic: null })).toEqual({
    title: 'Watching 2 folders:',
    rows: [
      { folder: 'Demos', count: 'no replays yet' },
      { folder: 'DemosEpic', count: 'not there' },
    ],
    hint: SAVE_IT,
  });
  for (const other of [undefined, 1187])
    expect(watched({ Demos: 0, DemosEpic: other })?.hint).toBeUndefined();
  expect(watched({ Demos: null }, false)?.title).toMatch(/^The folder you chose isn't there/);
  expect(watched({ Demos: null })?.title).toMatch(/^This folder isn't there yet/);
});
