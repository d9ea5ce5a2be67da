// Which of the running apps owns the shared store. Only the owner uploads, and only it writes there.
import { acquireLock, acquireLocks, type LockHandle } from '../shared/lock-file';

/** The lock was taken over, as after a long sleep: the store belongs to another app now. */
export class StoreLostError extends Error {
  override readonly name = 'StoreLostError';

  constructor() {
    super('Another app has taken over the store of uploads.');
  }
}

/** The lock is tried again soon anyway, and waiting for it would hold up the window. */
const MAX_WAIT_MS = 200;

export class StoreLock {
  private handle?: LockHandle;

  /** Takes every lock, or throws: `LockHeldError` when another app has the store. */
  take(paths: string[]): void {
    this.release();
    this.handle = acquireLocks(paths, path => acquireLock(path, { maxWaitMs: MAX_WAIT_MS }));
  }

  /** Keeps the lock fresh. */
  heartbeat(): 'ok' | 'lost' | 'error' {
    return this.handle?.heartbeat() ?? 'lost';
  }

  release(): void {
    this.handle?.release();
    this.handle = undefined;
  }

  /** Every write of the store goes through here, so that two apps never write at once. */
  write<T>(write: () => T): T {
    if (this.heartbeat() === 'lost') throw new StoreLostError();
    return write();
  }
}
