// Whether the app runs already when Electron says that it isn't the first.
import { readlinkSync } from 'node:fs';
import { join } from 'node:path';
import { isProcessAlive } from '../../../shared/lock-file';
import { isLinux } from '../../../shared/platform';

/**
 * On a full disk Electron can't make its lock, and takes that for another copy. The lock is a link that names its
 * process: "computer-4711".
 */
export function isOpenAlready(profile: string): boolean {
  if (!isLinux()) return true;
  try {
    const pid = Number(readlinkSync(join(profile, 'SingletonLock')).split('-').at(-1));
    return pid !== process.pid && isProcessAlive(pid);
  } catch {
    return false;
  }
}
