// The replay files in a folder.
import { type Dirent, readdirSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

export function isReplayName(name: string): boolean {
  return /\.replay$/i.test(name);
}

export function isReplayFile(entry: Dirent): boolean {
  return entry.isFile() && isReplayName(entry.name);
}

/**
 * The replays in a folder and in the folders directly inside it, in listing order. Fails when the folder
 * can't be listed; a sub-folder that can't be is left out.
 */
export async function listReplayPaths(dir: string): Promise<string[]> {
  const paths: string[] = [];
  for (const entry of await readdir(dir, { withFileTypes: true })) {
    const path = join(dir, entry.name);
    if (isReplayFile(entry)) paths.push(path);
    if (!entry.isDirectory()) continue;
    const inside = await readdir(path, { withFileTypes: true }).catch(() => []);
    for (const file of inside) if (isReplayFile(file)) paths.push(join(path, file.name));
  }
  return paths;
}

/** When the newest replay directly in a folder was written, in ms. A file that can't be examined is skipped. */
export function latestReplayMtime(dir: string): number | undefined {
  let latest: number | undefined;
  for (const name of readdirSync(dir)) {
    if (!isReplayName(name)) continue;
    try {
      const status = statSync(join(dir, name));
      if (status.isFile()) latest = Math.max(latest ?? 0, status.mtimeMs);
    } catch {}
  }
  return latest;
}
