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
/** Some ten milliseconds of parsing. No record is anywhere near as long. */
const SLICE_BYTES = 1_048_576;

/** The records of such a file. Each is read once: asking again costs only what was appended since. */
export class AppendedRecords<T> {
  private records: readonly T[] = [];
  private offset = 0;
  private seen: Stats | undefined;

  /** `accept` answers the record that a parsed line holds, or undefined. */
  constructor(
    readonly file: string,
    private readonly accept: (value: unknown) => T | undefined,
  ) {}

  /** Every record in file order. The list is the same one as last time when nothing was appended. */
  read(): readonly T[] {
    while (this.readSlice()) {}
    return this.records;
  }

  /** The same for a first read, which may be long: other work gets its turn after every slice. */
  async readInSlices(): Promise<readonly T[]> {
    while (this.readSlice()) await nextTurn();
    return this.records;
  }

  /** Answers whether more is left to read. */
  private readSlice(): boolean {
    try {
      const file = statSync(this.file, { throwIfNoEntry: false });
      if (!file || !this.isContinuedBy(file)) this.startOver();
      this.seen = file;
      if (!file || this.offset === file.size) return false;
      const slice = readBytes(this.file, this.offset, SLICE_BYTES);
      const reachesEnd = this.offset + slice.length >= file.size;
      this.take(slice, reachesEnd);
      return !reachesEnd;
    } catch {
      // Another program may hold the file for a moment. What was read before still stands.
      return false;
    }
  }

  private isContinuedBy(file: Stats): boolean {
    if (!this.seen) return true;
    const { ino, size, mtimeMs } = this.seen;
    return file.ino === ino && (file.size > size || (file.size === size && file.mtimeMs === mtimeMs));
  }

  private startOver() {
    this.records = [];
    this.offset = 0;
  }

  private take(slice: Buffer, reachesEnd: boolean) {
    const lastLine = slice.lastIndexOf(LINE_FEED) + 1;
    const values = slice.toString('utf8', 0, lastLine).split('\n').map(parseLine);
    this.offset += lastLine;
    // The last line has no line feed behind it. While it doesn't parse it may still be in the making.
    const last = reachesEnd ? parseLine(slice.toString('utf8', lastLine)) : undefined;
    const isTooLong = !reachesEnd && lastLine === 0;
    if (last !== undefined || isTooLong) {
      values.push(last);
      this.offset += slice.length - lastLine;
    }
    const found = values.map(value => this.accept(value)).filter(record => record !== undefined);
    if (found.length > 0) this.records = [...this.records, ...found];
  }
}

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
