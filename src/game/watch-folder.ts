// Watches a folder, and lets go of it once it is deleted.
import { type FSWatcher, type WatchListener, type WatchOptions, watch } from 'node:fs';
import { isAbsolute } from 'node:path';

type Watch = (dir: string, options: WatchOptions, listener: WatchListener<string>) => FSWatcher;

/**
 * As Node's `watch`, which on Windows holds on to a folder that is deleted: it tells so by the folder's full path,
 * again and again without a pause.
 */
export function watchFolder(
  dir: string,
  options: WatchOptions,
  listener: WatchListener<string>,
  start: Watch = watch,
): FSWatcher {
  const watcher = start(dir, options, (event, name) => {
    if (name && isAbsolute(name)) watcher.close();
    else listener(event, name);
  });
  return watcher;
}
