// Small files that the app can go on without, such as one choice of the player's.
import { readFileSync, statSync } from 'node:fs';
import { writeAtomic } from './atomic-write';
import { errorCode } from './file-errors';

/** Undefined when the file can't be read. One that is too large for its purpose reads as empty. */
export function readSmallFile(file: string, maxBytes: number): string | undefined {
  try {
    return statSync(file).size > maxBytes ? '' : readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
}

/**
 * Replaces a file. When that fails, `tell` hears why, ready to stand in a sentence: " (ENOSPC)", or nothing when
 * another program kept the file in use.
 */
export function trySave(file: string, text: string, tell: (reason: string) => void): void {
  try {
    if (!writeAtomic(file, text)) tell('');
  } catch (error) {
    tell(` (${errorCode(error)})`);
  }
}
