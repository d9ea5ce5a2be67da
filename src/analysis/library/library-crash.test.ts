import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { buildSync } from 'esbuild';
import { expect, it } from 'vitest';
import { madeFolder } from '../../shared/made-folder';
import { libraryIn, saveReplay, useParserRelease } from './made-library';

/** An app that scans the replays in the folder it is given and names each one that it has analysed. */
const APP = `
  import { writeSync } from 'node:fs';
  import { libraryIn, useParserRelease } from './made-library';

  const home = process.argv[2];
  const worker = useParserRelease(1);
  const onProgress = ({ current }) => current && writeSync(1, current + '\\n');
  libraryIn(home, { workers: { worker, concurrency: 2 } }).scan([home + '/replays'], { onProgress });
`;
const MATCHES = 40;
const LIVES = 6;

it('loses no analysed match and shows no wrong one when the app is killed again and again', async () => {
  const home = madeFolder();
  const winners = new Map<string, 0 | 1>();
  for (let match = 0; match < MATCHES; match++) {
    const id = `match ${match}`;
    const winner = match % 3 === 0 ? 1 : 0;
    winners.set(id, winner);
    // Large enough for a kill to hit the middle of a write.
    saveReplay(join(home, 'replays', `${id}.replay`), { id, winner, bytes: 200_000 });
  }
  const app = join(home, 'app.cjs');
  const stdin = { contents: APP, resolveDir: import.meta.dirname };
  buildSync({ stdin, outfile: app, bundle: true, platform: 'node', format: 'cjs' });

  const analysed: string[] = [];
  for (let life = 1; life <= LIVES; life++) analysed.push(...(await runAndKill(app, home, life)));
  expect(analysed.length).toBeGreaterThan(LIVES);
  expect(new Set(analysed).size).toBe(analysed.length);

  const library = libraryIn(home, { workers: { worker: useParserRelease(1) } });
  const { parsed, cached } = await library.scan([join(home, 'replays')]);
  expect(parsed + cached).toBe(MATCHES);
  expect(cached).toBeGreaterThanOrEqual(analysed.length);
  expect(new Map(library.games.all().map(({ meta }) => [meta.id, meta.winner]))).toEqual(winners);
});

/** Kills the app once it has analysed so many replays; answers all that it got to name. */
async function runAndKill(app: string, home: string, after: number): Promise<string[]> {
  const child = spawn(process.execPath, [app, home], { stdio: ['ignore', 'pipe', 'inherit'] });
  const named: string[] = [];
  for await (const name of createInterface(child.stdout)) {
    named.push(name);
    if (named.length === after) child.kill('SIGKILL');
  }
  return named;
}
