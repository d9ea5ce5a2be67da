// Which replay files a folder holds.
import { stat } from 'node:fs/promises';
import { listReplayPaths } from '../../../game/replay-files';
import { isMissing } from '../../../shared/file-errors';

export interface ReplayFile {
  /** Full path. */
  path: string;
  mtimeMs: number;
  size: number;
}

export interface ReplayListing {
  /** Newest first. */
  files: ReplayFile[];
  /** Sub-folders and files that are there but couldn't be looked at. */
  unread: string[];
}

/** Thousands of answers at once would be one long turn of the event loop. */
const EXAMINED_AT_ONCE = 50;

/** Lists a folder and the folders directly in it. Fails when the folder itself can't be listed. */
export async function listReplayFiles(folder: string): Promise<ReplayListing> {
  const listing: ReplayListing = { files: [], unread: [] };
  const paths = await listReplayPaths(folder, (subfolder, error) => {
    if (!isMissing(error)) listing.unread.push(subfolder);
  });
  for (let from = 0; from < paths.length; from += EXAMINED_AT_ONCE) {
    const examined = await Promise.all(paths.slice(from, from + EXAMINED_AT_ONCE).map(examine));
    for (const found of examined) {
      if (typeof found === 'string') listing.unread.push(found);
      else if (found) listing.files.push(found);
    }
  }
  // Of a drive that was unplugged just now, every file is missing: that is not a player tidying up.
  await stat(folder);
  listing.files.sort(newestFirst);
  return listing;
}

export function newestFirst(a: ReplayFile, b: ReplayFile): number {
  return b.mtimeMs - a.mtimeMs;
}

/** Answers the path of a file that can't be looked at, and null for one that was removed since the listing. */
async function examine(path: string): Promise<ReplayFile | string | null> {
  try {
    const { mtimeMs, size } = await stat(path);
    return { path, mtimeMs, size };
  } catch (error) {
    return isMissing(error) ? null : path;
  }
}
