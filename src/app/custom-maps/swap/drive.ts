// Tells a folder that is gone from one on a drive that isn't connected.
import { readdir } from 'node:fs/promises';
import { parse } from 'node:path';

/** Where Linux shows other drives: "/media/ann/Games", "/run/media/ann/Games", "/mnt/games". */
const MOUNTED = /^(?:(?:\/run)?\/media\/[^/]+|\/mnt)\/[^/]+/;

/** Without its drive, the folder that Linux shows it in is gone or empty. */
export async function isDriveThere(path: string): Promise<boolean> {
  const mounted = MOUNTED.exec(path)?.[0];
  const names = await readdir(mounted ?? parse(path).root).catch(() => undefined);
  return names !== undefined && (!mounted || names.length > 0);
}
