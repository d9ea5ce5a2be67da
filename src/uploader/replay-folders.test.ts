import { mkdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { defaultReplayDir } from '../game/game-folders';
import type { KnownDocumentsFolder } from '../game/known-documents';
import { madeFolder } from '../shared/made-folder';
import { ReplayFolders } from './replay-folders';

let home: string;
let demos: string;
let demosEpic: string;
let folders: ReplayFolders;
let notes: string[];
let told: string[];

beforeEach(() => {
  home = madeFolder();
  demos = defaultReplayDir(null, home);
  demosEpic = join(dirname(demos), 'DemosEpic');
  folders = replayFolders();
});
afterEach(() => {
  folders.stop();
});

function replayFolders(
  readKnownDocuments?: () => Promise<KnownDocumentsFolder | null>,
  platform?: NodeJS.Platform,
) {
  notes = [];
  told = [];
  const made = new ReplayFolders({
    search: { userProfile: home, platform },
    note: line => notes.push(line),
    readKnownDocuments,
  });
  made.onChange(({ replayDir }) => told.push(replayDir));
  return made;
}

function saveReplay(dir: string, seconds: number) {
  mkdirSync(dir, { recursive: true });
  writeFileSync(join(dir, `${seconds}.replay`), '');
  utimesSync(join(dir, `${seconds}.replay`), seconds, seconds);
  utimesSync(dir, seconds, seconds);
}

test('without a choice, the folders follow the newest replay', async () => {
  await folders.start(undefined, 60_000);
  expect(folders.state).toMatchObject({ replayDir: demos, replayDirAuto: true, replayDirs: [demos] });
  await folders.check();
  expect(folders.state.replayFolders).toEqual([{ folder: demos, replays: null }]);

  saveReplay(demos, 100);
  saveReplay(demosEpic, 200);
  await folders.check();
  expect(folders.state).toMatchObject({
    replayDirs: [demosEpic, demos],
    replayFolders: [
      { folder: demosEpic, replays: 1 },
      { folder: demos, replays: 1 },
    ],
  });
  expect(told.at(-1)).toBe(demosEpic);
  expect(notes).toContain(
    `Now using ${demosEpic} for your replays (found automatically: it has your newest replay).`,
  );

  const before = [notes.length, told.length];
  await folders.check();
  saveReplay(demosEpic, 300);
  await folders.check();
  expect([notes.length, told.length], 'one more replay is no news, but changes the count').toEqual([
    before[0],
    before[1] + 1,
  ]);
});

test('a chosen folder stays, and the one that holds the replays is offered', async () => {
  const chosen = join(home, 'elsewhere');
  saveReplay(demos, 100);
  await folders.start(chosen, 60_000);
  expect(folders.state).toMatchObject({
    replayDirs: [chosen],
    replayDirAuto: false,
    replayLookedIn: [chosen],
  });
  await folders.check();
  expect(folders.state).toMatchObject({ replayDir: chosen, replayFoundElsewhere: demos });

  folders.useFoundElsewhere();
  expect(folders.state).toMatchObject({ replayDirs: [demos], replayDirAuto: true });
  expect(folders.state.replayFoundElsewhere).toBeUndefined();
});

test('a choice made during a search is not overwritten by what the search finds', async () => {
  await folders.start(undefined, 60_000);
  saveReplay(demosEpic, 100);
  const search = folders.check();
  folders.choose(home);
  await search;
  await folders.check();
  expect(folders.state.replayDirs).toEqual([home]);
});

test('the Documents folder of the registry is told when Windows answers', async () => {
  folders = replayFolders(async () => ({ dir: join(home, 'gone'), from: 'User Shell Folders' }));
  expect(folders.knownDocuments).toBeUndefined();
  await folders.start(home, 60_000);
  await expect
    .poll(() => notes)
    .toContain(
      `Documents folder: ${join(home, 'gone')} (from Windows' User Shell Folders setting; that folder isn't there).`,
    );
});

test('Windows is asked again for Documents when the replay folder is gone', async () => {
  const known = { dir: home, from: 'User Shell Folders' as const };
  folders = replayFolders(async () => ({ ...known }));
  saveReplay(demos, 100);
  await folders.start(undefined, 60_000);
  await folders.check();
  known.dir = madeFolder();
  rmSync(demos, { recursive: true });
  await folders.check();
  await expect.poll(() => folders.search.knownDocuments).toBe(known.dir);
});

test('while Documents lies on a drive that is away, its replays are waited for', async () => {
  const known = { dir: 'Q:\\Eigene Dateien', from: 'User Shell Folders' } as const;
  folders = replayFolders(async () => known, 'win32');
  await folders.start(undefined, 60_000);
  const replays = defaultReplayDir(known.dir, home, 'win32');
  await expect.poll(() => folders.state.replayDirs).toEqual([replays]);
  expect(notes.join()).not.toContain('found automatically');
});
