// The app's log: three files that rotate, each entry on disk before the next line of code runs, so that what
// led to a crash can be read afterwards.
import { appendFileSync, mkdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';

export type LogLevel = 'info' | 'warn' | 'error';

/** The newest file first. */
const LOG_FILES = ['activity.log', 'activity.1.log', 'activity.2.log'];
const MAX_LOG_BYTES = 1024 * 1024;
const LINE_END = /\r?\n/;

export class AppLog {
  /** `redact` takes out of a message what must not be on disk. */
  constructor(
    readonly folder: string,
    private readonly redact: (message: string) => string,
    private readonly now: () => Date = () => new Date(),
  ) {}

  /** Never throws: an entry that can't be written is dropped. */
  write(level: LogLevel, message: string): void {
    try {
      const lines = this.redact(message).split(LINE_END).join('\r\n    ');
      const entry = `${this.now().toISOString()} ${level.toUpperCase()} ${lines}\r\n`;
      mkdirSync(this.folder, { recursive: true });
      const size = statSync(this.path(0), { throwIfNoEntry: false })?.size ?? 0;
      if (size > 0 && size + Buffer.byteLength(entry) > MAX_LOG_BYTES) this.rotate();
      appendFileSync(this.path(0), entry);
    } catch {
      // There is no better place to tell about it.
    }
  }

  /** The last lines across all files, oldest first. */
  tail(count: number): string[] {
    const lines = LOG_FILES.map((_, age) => this.linesOf(age)).reverse();
    return lines.flat().slice(-count);
  }

  private rotate(): void {
    // First of all: while another program holds the newest file, none of the others may go.
    const full = join(this.folder, 'activity.full.log');
    renameSync(this.path(0), full);
    for (let age = LOG_FILES.length - 2; age > 0; age--) {
      if (statSync(this.path(age), { throwIfNoEntry: false })) renameSync(this.path(age), this.path(age + 1));
    }
    renameSync(full, this.path(1));
  }

  private linesOf(age: number): string[] {
    try {
      return readFileSync(this.path(age), 'utf8').split(LINE_END).filter(Boolean);
    } catch {
      return [];
    }
  }

  private path(age: number): string {
    return join(this.folder, LOG_FILES[age]);
  }
}
