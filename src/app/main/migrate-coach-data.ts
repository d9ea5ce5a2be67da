// Copies the analyses and settings of the app's old source checkout, once, so that nothing is analysed again.
import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { acquireLock, type LockHandle } from '../../shared/lock-file';
import type { CoachLayout } from './data-folders';

export interface MigrationOutcome {
  copied: number;
  /** Why nothing was copied. */
  reason?: 'already-migrated' | 'no-checkout' | 'nothing-to-copy' | 'busy';
}

export interface MigrationDeps {
  now: () => Date;
  takeLock: (path: string) => LockHandle;
}

/** Ends the names of files that are still being copied. */
const TMP_SUFFIX = '.migrating';

/** Throws when copying fails; the next start then tries again. What exists already is never replaced. */
export function migrateCoachData(
  { dataDir, cacheDir, settingsFile, migrateFrom }: CoachLayout & { dataDir: string },
  { now, takeLock }: MigrationDeps = { now: () => new Date(), takeLock: acquireLock },
): MigrationOutcome {
  const marker = join(dataDir, 'migrated.json');
  if (existsSync(marker)) return { copied: 0, reason: 'already-migrated' };
  if (!migrateFrom) return { copied: 0, reason: 'no-checkout' };

  const oldCache = join(migrateFrom, 'data', 'analysis-cache');
  const copies = [
    ...cacheFilesToCopy(oldCache).map(name => [join(oldCache, name), join(cacheDir, name)]),
    [join(migrateFrom, 'data', 'analysis-settings.json'), settingsFile],
  ].filter(([from]) => existsSync(from));
  if (copies.length === 0) return { copied: 0, reason: 'nothing-to-copy' };

  mkdirSync(cacheDir, { recursive: true });
  mkdirSync(dataDir, { recursive: true });
  let lock: LockHandle;
  try {
    lock = takeLock(join(dataDir, 'migrate.lock'));
  } catch {
    return { copied: 0, reason: 'busy' };
  }
  try {
    for (const folder of [cacheDir, dataDir]) removeStaleTemps(folder);
    const copied = copies.filter(([from, to]) => copyNew(from, to)).length;
    const record = { migratedAt: now().toISOString(), from: migrateFrom, copied };
    placeNew(marker, temporary => writeFileSync(temporary, `${JSON.stringify(record, null, 2)}\n`));
    return copied > 0 ? { copied } : { copied, reason: 'nothing-to-copy' };
  } finally {
    lock.release();
  }
}

/** An older cache held one file for each replay. */
function cacheFilesToCopy(oldCache: string): string[] {
  if (!existsSync(oldCache)) return [];
  const names = readdirSync(oldCache);
  return names.includes('library.jsonl')
    ? names.filter(name => name === 'library.jsonl' || name === 'index.json')
    : names.filter(name => name.endsWith('.json') && name !== 'index.json');
}

function copyNew(from: string, to: string): boolean {
  return placeNew(to, temporary => copyFileSync(from, temporary));
}

/** Fills a temporary file and gives it its name, unless another file has got it meanwhile. */
function placeNew(file: string, fill: (temporary: string) => void): boolean {
  if (existsSync(file)) return false;
  const temporary = `${file}.${process.pid}${TMP_SUFFIX}`;
  try {
    mkdirSync(dirname(file), { recursive: true });
    fill(temporary);
    if (existsSync(file)) return false;
    renameSync(temporary, file);
    return true;
  } finally {
    rmSync(temporary, { force: true });
  }
}

function removeStaleTemps(folder: string): void {
  for (const name of readdirSync(folder)) {
    if (name.endsWith(TMP_SUFFIX)) rmSync(join(folder, name), { force: true });
  }
}
