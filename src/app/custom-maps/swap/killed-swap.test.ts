// Kills a real process at every step of a swap. Started again, the app finds the original or the map in the arena's
// place and knows which, and the player can go on.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { build } from 'esbuild';
import { beforeAll, expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { type MadeGame, madeEngine, madeGame, madeMap, madePackage } from '../made-game';
import { JournalFile } from './journal-file';
import { loadMap } from './load-map';
import { restoreStock } from './restore-stock';
import { settleJournal } from './settle-journal';
import { sidecarFile, slotFile } from './slot-places';
import { emptyJournal, type StagedMap, type SwapJournal } from './swap-journal';

/**
 * Dies at the given moment of its one swap: before a file call or a save of the journal, with a copy half written,
 * or after the last of them. Looks at files don't count: nothing changes from the end of one call to the next.
 * Says how many moments there were.
 */
const SWAP = `
import { readFileSync, writeFileSync, writeSync } from 'node:fs';
import { JournalFile } from './journal-file';
import { loadMap } from './load-map';
import { restoreStock } from './restore-stock';
import { realFiles } from './swap-files';

const { dataDir, install, map, op, dieAt, hardLinks } = JSON.parse(process.argv[2]);
let moments = 0;
const moment = (last = () => {}) => {
  if (++moments !== dieAt) return;
  last();
  process.kill(process.pid, 'SIGKILL');
};
const files = { ...realFiles };
for (const name of ['copy', 'link', 'mkdir', 'rename', 'rm']) {
  files[name] = async (...paths) => {
    moment();
    if (name === 'copy') moment(() => {
      const bytes = readFileSync(paths[0]);
      writeFileSync(paths[1], bytes.subarray(0, bytes.length / 2));
    });
    if (name === 'link' && !hardLinks) throw Object.assign(new Error('no hard links'), { code: 'EPERM' });
    await realFiles[name](...paths);
  };
}
const file = new JournalFile(dataDir + '/state.json', () => {});
const engine = {
  dataDir,
  files,
  gameRuns: async () => false,
  canWrite: async () => true,
  save(journal) {
    moment();
    return file.save(journal);
  },
  now: () => new Date(),
  pause: async () => {},
};
async function swap() {
  const journal = await file.read();
  const { result } = op === 'load'
    ? await loadMap(journal, install, map, journal.target, engine)
    : await restoreStock(journal, install, engine, op);
  moment();
  writeSync(1, result.ok ? String(moments) : JSON.stringify(result));
}
swap();
`;

/** Windows tells of a killed process by its exit code alone. */
const KILLED = process.platform === 'win32' ? 1 : 'SIGKILL';

let code: string;

beforeAll(async () => {
  const { outputFiles } = await build({
    stdin: { contents: SWAP, resolveDir: import.meta.dirname, loader: 'ts' },
    bundle: true,
    platform: 'node',
    format: 'cjs',
    write: false,
  });
  code = outputFiles[0].text;
});

interface Prepared {
  game: MadeGame;
  map: StagedMap;
}

const loadFirst = async ({ dataDir, install }: MadeGame): Promise<SwapJournal> => {
  const engine = madeEngine(dataDir);
  const map = madeMap(dataDir, 'first map');
  const { journal } = await loadMap(emptyJournal(), install, map, 'Labs_Underpass_P', engine);
  expect(journal.state).toBe('loaded');
  return journal;
};

const SWAPS: {
  name: string;
  op: 'load' | 'unload' | 'repair';
  hardLinks?: boolean;
  prepare?: (game: MadeGame) => Promise<unknown>;
}[] = [
  { name: 'a load', op: 'load' },
  { name: 'a load on a disk without hard links', op: 'load', hardLinks: false },
  { name: 'a map in place of another', op: 'load', prepare: loadFirst },
  { name: 'an unload', op: 'unload', prepare: loadFirst },
  {
    name: 'an unload with only the copy left',
    op: 'unload',
    prepare: async game => {
      await loadFirst(game);
      rmSync(sidecarFile(slotFile(game.install, 'Labs_Underpass_P')));
    },
  },
  {
    name: 'a repair',
    op: 'repair',
    prepare: async game => {
      const journal = await loadFirst(game);
      game.putArena(madePackage('something else'));
      madeEngine(game.dataDir).save({ ...journal, state: 'needs-repair' });
    },
  },
];

test.each(SWAPS)('$name, killed at any moment', async ({ op, hardLinks = true, prepare }) => {
  const start = async (dieAt: number): Promise<Prepared & { said: string }> => {
    const game = madeGame('epic', join(home, String(dieAt)));
    const { dataDir, install } = game;
    const map = madeMap(dataDir, 'second map');
    madeEngine(dataDir).save(emptyJournal());
    await prepare?.(game);
    const request = JSON.stringify({ dataDir, install, map, op, dieAt, hardLinks });
    const child = spawn(process.execPath, [script, request], { stdio: ['ignore', 'pipe', 'inherit'] });
    const [said, [exitCode, signal]] = await Promise.all([text(child.stdout), once(child, 'exit')]);
    expect(signal ?? exitCode).toBe(dieAt ? KILLED : 0);
    return { game, map, said };
  };

  const home = madeFolder();
  const script = join(home, 'swap.cjs');
  writeFileSync(script, code);
  const moments = Number((await start(0)).said);
  expect(moments).toBeGreaterThan(2);
  const left = Array.from({ length: moments }, (_, i) => i + 1);
  const goThrough = async () => {
    for (let dieAt = left.pop(); dieAt; dieAt = left.pop()) {
      const { game, map } = await start(dieAt);
      await expectWhole(game, map, `killed at moment ${dieAt} of ${moments}`);
    }
  };
  await Promise.all(Array.from({ length: Math.min(4, availableParallelism()) }, goThrough));
});

async function expectWhole(game: MadeGame, map: StagedMap, when: string): Promise<void> {
  const { dataDir, install } = game;
  const engine = madeEngine(dataDir);
  const saved = await new JournalFile(join(dataDir, 'state.json'), () => {}).read();
  let { journal, offerRepair } = await settleJournal(saved!, install, engine);
  if (journal.state === 'needs-repair') {
    // Only a repair that was cut off leaves what it was to mend.
    expect([saved?.state, game.arena()], when).toEqual(['needs-repair', 'something else']);
  } else {
    expect({ state: journal.state, holds: game.arena() }, when).toEqual(
      journal.loaded
        ? { state: 'loaded', holds: journal.loaded.name }
        : { state: 'idle', holds: "the game's own arena" },
    );
  }

  if (offerRepair) ({ journal } = await restoreStock(journal, install, engine, 'repair'));
  const loaded = await loadMap(journal, install, map, journal.target, engine);
  expect(loaded.result, when).toMatchObject({ ok: true });
  expect(game.arena(), when).toBe('second map');
  const unloaded = await restoreStock(loaded.journal, install, engine, 'unload');
  expect(unloaded.result, when).toMatchObject({ ok: true });
  expect(game.arena(), when).toBe("the game's own arena");
  expect(game.names(), when).toEqual(['Labs_Cosmic_P.upk', 'Labs_Underpass_P.upk']);
}
