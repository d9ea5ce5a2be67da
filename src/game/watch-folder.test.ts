import type { FSWatcher, WatchListener } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test, vi } from 'vitest';
import { watchFolder } from './watch-folder';

test('a deleted folder is let go of, as Windows would tell of it without end', () => {
  const close = vi.fn();
  const heard: unknown[] = [];
  let tell: WatchListener<string> = () => {};
  watchFolder(
    'Demos',
    {},
    (_, name) => heard.push(name),
    (_dir, _options, listener) => {
      tell = listener;
      return { close } as unknown as FSWatcher;
    },
  );
  tell('rename', 'a.replay');
  tell('change', null);
  expect(close).not.toHaveBeenCalled();
  tell('rename', resolve('Demos'));
  expect(close).toHaveBeenCalled();
  expect(heard).toEqual(['a.replay', null]);
});
