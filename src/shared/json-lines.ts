// Files of JSON lines, to which several processes may append. Every record follows a line feed and none ends with
// one, so that a line which a crash cut short never joins the next record.
import { appendFileSync, mkdirSync } from 'node:fs';
import type { FileHandle } from 'node:fs/promises';
import { dirname } from 'node:path';

export const LINE_FEED = 10;

export function appendRecords(file: string, records: readonly object[]): void {
  appendLines(
    file,
    records.map(record => JSON.stringify(record)),
  );
}

export function appendLines(file: string, lines: readonly string[]): void {
  mkdirSync(dirname(file), { recursive: true });
  appendFileSync(file, separated(lines));
}

export function separated(lines: readonly string[]): string {
  return lines.map(line => `\n${line}`).join('');
}

export interface Line {
  /** Valid until the next batch is read. */
  bytes: Buffer;
  /** Where the line begins in the file. */
  start: number;
  /** No line feed follows: the last record, or as much of it as is written. */
  isLast: boolean;
}

/**
 * The lines of a file from `start` on, as many at a time as `batchBytes` complete: each batch is a turn of the
 * event loop.
 */
export async function* readLines(source: FileHandle, batchBytes: number, start = 0): AsyncGenerator<Line[]> {
  // One buffer for the whole file: a new one for each batch keeps the garbage collector busy.
  let buffer = Buffer.alloc(batchBytes);
  let unfinished = 0;
  while (true) {
    if (unfinished === buffer.length) buffer = Buffer.concat([buffer, buffer]);
    const { bytesRead } = await source.read(
      buffer,
      unfinished,
      buffer.length - unfinished,
      start + unfinished,
    );
    if (bytesRead === 0) break;
    const end = unfinished + bytesRead;
    const bytes = buffer.subarray(0, end);
    const lines: Line[] = [];
    let from = 0;
    let to = bytes.indexOf(LINE_FEED, unfinished);
    while (to >= 0) {
      lines.push({ bytes: bytes.subarray(from, to), start: start + from, isLast: false });
      from = to + 1;
      to = bytes.indexOf(LINE_FEED, from);
    }
    yield lines;
    buffer.copyWithin(0, from, end);
    start += from;
    unfinished = end - from;
  }
  yield [{ bytes: buffer.subarray(0, unfinished), start, isLast: true }];
}
