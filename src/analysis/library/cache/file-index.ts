// Remembers what each replay file held, so that an unchanged file is never read again.
import { readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { writeAtomic } from '../../../shared/atomic-write';

interface FileEntry {
  size: number;
  /** With its fraction, as the file system reports it. */
  mtimeMs: number;
  hash: string;
}

export class FileIndex {
  /** By absolute path. Entries stay when their file goes: it may come back. */
  private readonly files: Map<string, FileEntry>;
  private changed = false;

  constructor(private readonly indexFile: string) {
    this.files = new Map(readEntries(indexFile));
  }

  /** The hash of a file that still has this size and time. */
  knownHash(path: string, size: number, mtimeMs: number): string | null {
    const entry = this.files.get(resolve(path));
    return entry?.size === size && entry.mtimeMs === mtimeMs ? entry.hash : null;
  }

  remember(path: string, size: number, mtimeMs: number, hash: string): void {
    this.files.set(resolve(path), { size, mtimeMs, hash });
    this.changed = true;
  }

  pathsOf(hash: string): string[] {
    return [...this.files].filter(([, entry]) => entry.hash === hash).map(([path]) => path);
  }

  hashes(): Set<string> {
    return new Set([...this.files.values()].map(entry => entry.hash));
  }

  /** The replays last seen at or under one of these paths. */
  hashesUnder(paths: readonly string[]): Set<string> {
    const places = new Set(paths.map(path => resolve(path)));
    const isUnder = (path: string): boolean =>
      places.has(path) || (dirname(path) !== path && isUnder(dirname(path)));
    return new Set([...this.files].filter(([file]) => isUnder(file)).map(([, { hash }]) => hash));
  }

  /** Throws when the disk is full. What could not be saved is saved by the next flush. */
  flush(): void {
    if (!this.changed) return;
    const text = JSON.stringify({ version: 1, files: Object.fromEntries(this.files) });
    this.changed = !writeAtomic(this.indexFile, text);
  }
}

/** Without a readable index, the next scan reads every file again. */
function readEntries(indexFile: string): [path: string, entry: FileEntry][] {
  try {
    const files: Record<string, FileEntry> = JSON.parse(readFileSync(indexFile, 'utf8')).files;
    return Object.entries(files).filter(([, entry]) => typeof entry?.hash === 'string');
  } catch {
    return [];
  }
}
