// Files to which several processes append records, one JSON text a line. Each record is written behind a
// line feed, so that a line which a crash cut short never joins the next record.
import { appendFileSync, closeSync, mkdirSync, openSync, readSync, type Stats, statSync } from 'node:fs';
import { dirname } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';

export function appendRecords(file: string, records: readonly object[]): void {
  mkdirSync(dirname(file), { recursive: true });
  appendFileSync(file, records.map(record => `\n${JSON.stringify(record)}`).join(''));
}

const LINE_FEED = 10;
/** A few milliseconds of parsing, and longer than any record. */
const SLICE_BYTES = 262_144;

/** Where records go as they are read. */
export interface RecordKeeper {
  /** Takes any JSON value, as a line may hold something else than a record. */
  add(value: unknown): void;
  /** The file was removed or replaced: what it held no longer counts. */
  clear(): void;
}

/** Reads such a file, each record once: reading again costs only what was appended since. */
export class AppendedRecords {
  private offset = 0;
  private seen: Stats | undefined;

  constructor(
    readonly file: string,
    private readonly keeper: RecordKeeper,
  ) {}

  read(): void {
    while (this.readSlice()) {}
  }

  /** For a first read, which may be long: other work gets its turn after every slice. */
  async readInSlices(): Promise<void> {
    while (this.readSlice()) await nextTurn();
  }

  /** Answers whether more is left to read. */
  private readSlice(): boolean {
    let slice: Buffer;
    let reachesEnd: boolean;
    try {
      const file = statSync(this.file, { throwIfNoEntry: false });
      if (!file || !this.isContinuedBy(file)) {
        this.offset = 0;
        this.keeper.clear();
      }
      this.seen = file;
      if (!file || this.offset === file.size) return false;
      slice = readBytes(this.file, this.offset, SLICE_BYTES);
      reachesEnd = this.offset + slice.length >= file.size;
    } catch {
      // Another program may hold the file for a moment. What was read before still stands.
      return false;
    }
    this.take(slice, reachesEnd);
    return !reachesEnd;
  }

  private isContinuedBy(file: Stats): boolean {
    if (!this.seen) return true;
    const { ino, size, mtimeMs } = this.seen;
    return file.ino === ino && (file.size > size || (file.size === size && file.mtimeMs === mtimeMs));
  }

  private take(slice: Buffer, reachesEnd: boolean) {
    const lastLine = slice.lastIndexOf(LINE_FEED) + 1;
    const values = slice.toString('utf8', 0, lastLine).split('\n').map(parseLine);
    this.offset += lastLine;
    // The last line has no line feed behind it. While it doesn't parse it may still be in the making.
    const last = reachesEnd ? parseLine(slice.toString('utf8', lastLine)) : undefined;
    const isTooLong = !reachesEnd && lastLine === 0;
    if (last !== undefined || isTooLong) this.offset += slice.length - lastLine;
    for (const value of [...values, last]) if (value !== undefined) this.keeper.add(value);
  }
}

/** Undefined for a line that is empty or not whole. */
function parseLine(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}

function readBytes(file: string, position: number, length: number): Buffer {
  const descriptor = openSync(file, 'r');
  try {
    const buffer = Buffer.allocUnsafe(length);
    return buffer.subarray(0, readSync(descriptor, buffer, 0, length, position));
  } finally {
    closeSync(descriptor);
  }
}
