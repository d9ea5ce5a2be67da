// Watches one file of a folder in which others write.
import { type FSWatcher, realpathSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { mayBeShortPath } from './replay-watch';
import { watchFolder } from './watch-folder';

export interface FileWatchOptions {
  onChange: () => void;
  /** Hears why the file can't be watched, such as "Not watching /x: ENOENT; the 1 s poll carries on." */
  log: (line: string) => void;
  /** What finds changes all the same, as in "the 1 s poll carries on". */
  otherwise: string;
}

/** Follows the file when it is replaced, which a watch of the file itself would not. */
export function watchFile(
  file: string,
  { log, onChange, otherwise }: FileWatchOptions,
): FSWatcher | undefined {
  const dir = dirname(file);
  const name = basename(file).toLowerCase();
  const refuse = (reason: string) => {
    log(`Not watching ${dir}: ${reason}; ${otherwise}.`);
    return undefined;
  };
  let longDir = dir;
  try {
    longDir = realpathSync.native(dir);
  } catch (error) {
    // Windows tells no changes in a folder that was named by its short path.
    if (mayBeShortPath(dir)) {
      return refuse(`it could not be resolved to its long path (${(error as Error).message})`);
    }
  }
  try {
    const watcher = watchFolder(longDir, { persistent: false }, (_, changed) => {
      if (!changed || changed.toLowerCase() === name) onChange();
    });
    watcher.on('error', () => {});
    return watcher;
  } catch (error) {
    return refuse((error as Error).message);
  }
}
