// For tests on Linux: a process that looks like the game from outside.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface MadeGame {
  pid: number;
  /** Ends the process, as a player does who closes the game. */
  stop(): Promise<void>;
}

export async function startMadeGame(user?: number): Promise<MadeGame> {
  const folder = mkdtempSync(join(tmpdir(), 'made-game-'));
  chmodSync(folder, 0o755);
  const program = join(folder, 'RocketLeague.exe');
  writeFileSync(program, '#!/bin/sh\necho open\nread line\n', { mode: 0o755 });
  const game: ChildProcess = spawn(program, { uid: user, stdio: ['pipe', 'pipe', 'ignore'] });
  await once(game.stdout!, 'data');
  return {
    pid: game.pid!,
    async stop() {
      game.stdin!.end();
      await once(game, 'exit');
      rmSync(folder, { recursive: true });
    },
  };
}
