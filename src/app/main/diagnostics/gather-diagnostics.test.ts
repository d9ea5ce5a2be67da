import { expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { type DiagnosticsSources, gatherDiagnostics } from './gather-diagnostics';

test('a bug report tells how the analysis stands, and names no account of the replays', async () => {
  const home = madeFolder();
  const report = await gatherDiagnostics({
    about: 'Veldane 1.0.0',
    layout: { dataDir: home },
    launch: {
      build: { identity: { veldane: { productName: 'Veldane' } } },
      log: { tail: () => ['goal by Marlowfox', 'signed in as Quillbird'] },
      privateTexts: () => ({}),
    },
    uploader: {
      getState: () => ({
        account: { name: 'Quillbird' },
        replayDir: '/replays',
        replayDirAuto: true,
        replayFolders: [{ folder: '/replays', replays: 3 }],
      }),
      folders: { search: { userProfile: home } },
    },
    recorder: {
      getStatus: () => ({ state: 'off', recorded: 0 }),
      savedDiagnostics: () => undefined,
    },
    analysis: {
      library: {
        me: { candidates: () => [{ names: ['Marlowfox'] }] },
        games: { all: () => [{ meta: { recorderPlayer: 1 } }, { meta: { recorderPlayer: null } }] },
        sources: { extraMatches: () => [{}] },
      },
      getStatus: () => ({ total: 3, analyzed: 2, failed: 1, running: false }),
      folderCounts: [{ folder: '/replays', found: 3, known: 2, new: 0, failed: 1, waiting: 0 }],
      failedReplays: { describe: async () => [{ file: 'a.replay', error: 'cut off', buildVersion: '2411' }] },
    },
  } as unknown as DiagnosticsSources);
  expect(report).toContain('/replays: 3 found · 2 known · 0 new · 1 failed');
  expect(report).toContain("Replays found: 3 · analysed: 2 · couldn't be read: 1");
  expect(report).toContain(
    "Matches without a saved replay: 1\nReplays that don't name their recording player: 1",
  );
  expect(report).toContain('a.replay · game build 2411 · cut off');
  expect(report).toContain('goal by [player]\nsigned in as [player]');
});
