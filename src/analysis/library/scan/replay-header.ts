// Reads single replay files in the main process: whole for their hash, or only for what their header tells.
import { open } from 'node:fs/promises';
import { matchGuidOf, parseHeaderDate } from '../../match/match-meta';
import { parseReplayBytes } from '../../parser/parser';
import { MAX_REPLAY_BYTES, tooLargeError } from './replay-jobs';

export interface ReplayHeader {
  /** The build of the game that saved the replay. */
  buildVersion: string | null;
  /** When it was saved, in ms. */
  date: number | null;
  /** The game's own id of the match: 32 upper-case hexadecimal digits. */
  matchGuid: string | null;
}

export async function readReplayHeader(path: string): Promise<ReplayHeader> {
  const header = parseReplayBytes(await readReplayCapped(path), false).properties;
  return {
    buildVersion: typeof header.BuildVersion === 'string' ? header.BuildVersion : null,
    date: parseHeaderDate(header.Date),
    matchGuid: matchGuidOf(header),
  };
}

export async function readReplayMatchGuid(path: string): Promise<string | null> {
  return (await readReplayHeader(path)).matchGuid;
}

/** Reads a whole replay, unless it is larger than replays get or the game is still writing it. */
export async function readReplayCapped(path: string): Promise<Buffer> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    if (size > MAX_REPLAY_BYTES) throw new Error(tooLargeError(size));
    // One byte more than the file has, to notice when it grows.
    const buffer = Buffer.allocUnsafe(size + 1);
    let length = 0;
    while (length < buffer.length) {
      const { bytesRead } = await file.read(buffer, length, buffer.length - length, length);
      if (bytesRead === 0) break;
      length += bytesRead;
    }
    if (length > size) throw new Error('The replay is still being written.');
    return buffer.subarray(0, length);
  } finally {
    await file.close();
  }
}
