// The replay files of a folder, and what a single file's header tells without analysing it.
import { open, readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { parseReplayBytes } from '../parser/parser';
import { matchGuidOf, parseHeaderDate } from '../timeline/match-meta';
import { MAX_REPLAY_BYTES, tooLargeError } from './replay-jobs';

export interface ReplayFile {
  /** Full path. */
  file: string;
  mtimeMs: number;
  size: number;
}

export interface FolderListing {
  /** Newest first. */
  files: ReplayFile[];
  /** Sub-folders and files that are there but couldn't be looked at. */
  unread: string[];
}

export interface ReplayHeader {
  /** The build of the game that saved the replay. */
  buildVersion: string | null;
  /** When it was saved, in ms. */
  date: number | null;
}

/** Lists a folder and, with `subfolders`, the folders directly in it. Fails when the folder itself can't be read. */
export async function listReplayFiles(
  folder: string,
  { subfolders = false }: { subfolders?: boolean } = {},
): Promise<FolderListing> {
  const entries = await readdir(folder, { withFileTypes: true });
  const replays = entries.filter(entry => entry.isFile() && /\.replay$/i.test(entry.name));
  const examined = await Promise.all(replays.map(({ name }) => examine(join(folder, name))));
  const listing: FolderListing = { files: [], unread: [] };
  for (const found of examined) {
    if (typeof found === 'string') listing.unread.push(found);
    else if (found) listing.files.push(found);
  }
  if (subfolders) {
    for (const entry of entries.filter(entry => entry.isDirectory())) {
      const path = join(folder, entry.name);
      const { files, unread } = await listReplayFiles(path).catch(error => ({
        files: [],
        unread: isMissing(error) ? [] : [path],
      }));
      listing.files.push(...files);
      listing.unread.push(...unread);
    }
  }
  listing.files.sort(newestFirst);
  return listing;
}

export function newestFirst(a: ReplayFile, b: ReplayFile): number {
  return b.mtimeMs - a.mtimeMs;
}

/** Null for a file that was removed since its folder was listed, its path for one that can't be looked at. */
async function examine(file: string): Promise<ReplayFile | string | null> {
  try {
    const { mtimeMs, size } = await stat(file);
    return { file, mtimeMs, size };
  } catch (error) {
    return isMissing(error) ? null : file;
  }
}

function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === 'ENOENT';
}

/** Reads a whole replay, unless it is larger than replays get or the game is still writing it. */
export async function readReplayCapped(file: string, cap = MAX_REPLAY_BYTES): Promise<Buffer> {
  const handle = await open(file);
  try {
    const { size } = await handle.stat();
    if (size > cap) throw new Error(tooLargeError(size));
    // One byte more than the file has, to notice when it grows.
    const buffer = Buffer.allocUnsafe(size + 1);
    let length = 0;
    while (length < buffer.length) {
      const { bytesRead } = await handle.read(buffer, length, buffer.length - length, length);
      if (bytesRead === 0) break;
      length += bytesRead;
    }
    if (length > size) throw new Error('The replay is still being written.');
    return buffer.subarray(0, length);
  } finally {
    await handle.close();
  }
}

export async function readReplayHeader(file: string): Promise<ReplayHeader> {
  const { BuildVersion, Date: savedAt } = await readHeader(file);
  return {
    buildVersion: typeof BuildVersion === 'string' ? BuildVersion : null,
    date: parseHeaderDate(savedAt),
  };
}

/** The game's own id of the match: 32 upper-case hexadecimal digits. */
export async function readReplayMatchGuid(file: string): Promise<string | null> {
  return matchGuidOf(await readHeader(file));
}

async function readHeader(file: string) {
  return parseReplayBytes(await readReplayCapped(file), false).properties;
}
