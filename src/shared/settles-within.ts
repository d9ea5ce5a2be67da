// Waiting for work that may take too long.
import { setTimeout as sleep } from 'node:timers/promises';

/** Answers false when the time is up first. Fails as the work does. */
export async function settlesWithin(ms: number, work: Promise<unknown>): Promise<boolean> {
  const settled = new AbortController();
  try {
    return await Promise.race([
      work.then(() => true),
      sleep(ms, false, { ref: false, signal: settled.signal }),
    ]);
  } finally {
    settled.abort();
  }
}
