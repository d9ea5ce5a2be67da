// Saves small files that the app can go on without.
import { writeAtomic } from './atomic-write';

/** The system's name for a failure, such as "ENOSPC". Unlike the message, it tells no path of the player's. */
export function errorCode(error: unknown): string {
  return (error as NodeJS.ErrnoException).code ?? 'error';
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
