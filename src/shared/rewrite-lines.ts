// Rewriting a file of JSON lines without its waste, while others go on appending to it.
import {
  appendFileSync,
  closeSync,
  constants,
  fstatSync,
  linkSync,
  openSync,
  readSync,
  renameSync,
} from 'node:fs';
import { open, rm, stat } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { temporaryName, writeFlushed } from './atomic-write';
import { isFileInUse } from './file-errors';
import { LINE_FEED } from './json-lines';
import { isOutdated } from './lock-file';
import { WAITS_MS } from './while-in-use';

/** A rewrite is due from this many wasted lines on, when they also make up this share of all lines. */
const MIN_WASTED_LINES = 100;
const MIN_WASTED_SHARE = 1 / 4;

export function isRewriteDue(lines: { total: number; wasted: number }): boolean {
  return lines.wasted >= MIN_WASTED_LINES && lines.wasted >= lines.total * MIN_WASTED_SHARE;
}

/** A lock file older than this belongs to a process that died while rewriting. */
const LOCK_STALE_AFTER_MS = 60_000;

/**
 * Runs `rewrite` unless another process is rewriting the same file; answers whether it was rewritten. Unlike
 * `acquireLock` it never waits, as a rewrite can as well be done another time.
 */
export async function withRewriteLock(file: string, rewrite: () => Promise<boolean>): Promise<boolean> {
  const lock = `${file}.lock`;
  if (!(await createLock(lock))) return false;
  try {
    return await rewrite();
  } finally {
    await rm(lock, { force: true }).catch(() => {});
  }
}

async function createLock(lock: string): Promise<boolean> {
  try {
    await (await open(lock, 'wx')).close();
    return true;
  } catch {}
  try {
    if (!isOutdated((await stat(lock)).mtimeMs, LOCK_STALE_AFTER_MS)) return false;
    await rm(lock);
    await (await open(lock, 'wx')).close();
    return true;
  } catch {
    return false;
  }
}

/** The part of a file that a rewrite replaces. */
export interface ReadPart {
  /** The file's inode, as another one may have taken its place. Null while there is no file. */
  fileId: bigint | null;
  end: number;
}

/**
 * Another start of the app may sweep the new file away as a leftover. Made anew, it would hold the last records
 * alone and take the place of all.
 */
const APPEND_TO_EXISTING = constants.O_WRONLY | constants.O_APPEND;

/**
 * Puts `lines` in place of the part that was read, one by one between turns of the event loop. Records may
 * be appended all the while: what follows that part moves over as it stands. Answers false when the file
 * was replaced meanwhile or stays in use.
 */
export async function rewriteLines(
  file: string,
  read: ReadPart,
  lines: AsyncIterable<string> | Iterable<string>,
): Promise<boolean> {
  const temporary = temporaryName(file);
  const old = temporaryName(file);
  try {
    const handle = await open(temporary, 'wx');
    try {
      for await (const line of lines) await handle.appendFile(`\n${line}`);
      await handle.sync();
    } finally {
      await handle.close();
    }
    let end = read.end;
    for (const waitMs of [0, ...WAITS_MS]) {
      if (waitMs) await sleep(waitMs);
      // From here to the rename without a pause, so that no record of ours falls in between.
      const appended = readAppended(file, { fileId: read.fileId, end });
      if (!appended) return false;
      if (appended.length) writeFlushed(temporary, appended, APPEND_TO_EXISTING);
      end += appended.length;
      try {
        keepAs(old, file);
        renameSync(temporary, file);
        appendLate(file, old, { fileId: read.fileId, end });
        return true;
      } catch (error) {
        if (!isFileInUse(error)) throw error;
      }
    }
    return false;
  } finally {
    for (const leftover of [temporary, old]) await rm(leftover, { force: true }).catch(() => {});
  }
}

/** Gives the file a second name, by which it can be read when another one has taken its place. */
function keepAs(name: string, file: string): void {
  try {
    linkSync(file, name);
  } catch {
    // An earlier try has done it, or the file system knows no second names.
  }
}

/** Takes over what another process appended to the old file up to the moment it was replaced. */
function appendLate(file: string, old: string, read: ReadPart): void {
  try {
    const late = readAppended(old, read);
    if (late) appendFileSync(file, late);
  } catch {
    // Without a second name, a record written in that very moment is lost.
  }
}

/**
 * What was appended to the file since it was read. Null when another file took its place, or when the last
 * record read was only half written then.
 */
function readAppended(file: string, read: ReadPart): Buffer | null {
  const descriptor = openSync(file, 'r');
  try {
    const { ino, size } = fstatSync(descriptor, { bigint: true });
    if (ino !== read.fileId || size < read.end) return null;
    const appended = Buffer.alloc(Number(size) - read.end);
    const isWhole = readSync(descriptor, appended, 0, appended.length, read.end) === appended.length;
    const isSeparate = appended.length === 0 || appended[0] === LINE_FEED;
    return isWhole && isSeparate ? appended : null;
  } finally {
    closeSync(descriptor);
  }
}
