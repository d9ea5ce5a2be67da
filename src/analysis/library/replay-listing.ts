// Which replay files a folder holds.
import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { isReplayFile } from '../../game/replay-files';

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

/** Lists a folder and the folders directly in it. Fails when the folder itself can't be listed. */
export async function listReplayFiles(folder: string): Promise<ReplayListing> {
  const entries = await readdir(folder, { withFileTypes: true });
  const listing = await listFiles(folder, entries);
  for (const entry of entries.filter(entry => entry.isDirectory())) {
    const subFolder = join(folder, entry.name);
    try {
      const { files, unread } = await listFiles(subFolder, await readdir(subFolder, { withFileTypes: true }));
      listing.files.push(...files);
      listing.unread.push(...unread);
    } catch (error) {
      if (!isMissing(error)) listing.unread.push(subFolder);
    }
  }
  listing.files.sort(newestFirst);
  return listing;
}

export function newestFirst(a: ReplayFile, b: ReplayFile): number {
  return b.mtimeMs - a.mtimeMs;
}

async function listFiles(folder: string, entries: Dirent[]): Promise<ReplayListing> {
  const unread: string[] = [];
  const files = await Promise.all(
    entries.filter(isReplayFile).map(async ({ name }) => {
      const path = join(folder, name);
      try {
        const { mtimeMs, size } = await stat(path);
        return { path, mtimeMs, size };
      } catch (error) {
        // A file that was removed in the meantime is no file of this folder any more.
        if (!isMissing(error)) unread.push(path);
        return null;
      }
    }),
  );
  return { files: files.filter(file => file !== null), unread };
}

function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === 'ENOENT';
}
