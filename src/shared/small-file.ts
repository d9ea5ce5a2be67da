// Small text files that something else writes.
import { readFileSync, statSync } from 'node:fs';

/** Undefined when the file can't be read. One that is too large for its purpose reads as empty. */
export function readSmallFile(file: string, maxBytes: number): string | undefined {
  try {
    return statSync(file).size > maxBytes ? '' : readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
}
