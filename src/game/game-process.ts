// The game's process: the one thing that tells whether the game is open.
import { isLinux } from '../shared/platform';
import { scanProcesses } from './linux-processes';
import { runSystemExe } from './system-exe';

/** The process ids of the game as of now. */
export async function gamePids(): Promise<readonly number[]> {
  if (isLinux()) return (await scanProcesses()).game;
  const args = ['/FI', 'IMAGENAME eq RocketLeague.exe', '/FO', 'CSV', '/NH'];
  return parseTasklistPids(await runSystemExe('tasklist.exe', args));
}

/** From lines such as "RocketLeague.exe","4242","Console","1","1,204,112 K", each cell in quotes. */
export function parseTasklistPids(output: string): number[] {
  return [...output.matchAll(/^\s*"RocketLeague\.exe","(\d+)"/gim)].map(line => Number(line[1]));
}
