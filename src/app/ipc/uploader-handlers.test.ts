import { expect, test } from 'vitest';
import type { UploaderService } from '../../uploader/uploader-service';
import { createUploaderIpcHandlers } from './uploader-handlers';

const KEY = 'made-key-0123456789';

function handlers(copied = '') {
  const asked: unknown[][] = [];
  const ask =
    (name: string, answer?: unknown) =>
    (...values: unknown[]) => {
      asked.push([name, ...values]);
      return answer;
    };
  const state = { copied };
  const table = createUploaderIpcHandlers({
    uploader: {
      setToken: ask('setToken', { result: 'saved' }),
      backfill: ask('backfill'),
      setVisibility: ask('setVisibility'),
      setStartWithWindows: ask('setStartWithWindows'),
      setReplayDir: ask('setReplayDir'),
      folders: { state: { replayDir: '/old' } },
    } as unknown as UploaderService,
    clipboard: {
      readText: async () => state.copied,
      clear: () => {
        state.copied = '';
      },
    },
    chooseFolder: async current => (current === '/old' ? '/new' : undefined),
    rescan: ask('rescan'),
  });
  return { table, asked, state };
}

test.each([
  ['app:save-token', { token: 'x'.repeat(513), verify: true }, 'Invalid token request'],
  ['app:save-token', { token: KEY }, 'Invalid token request'],
  ['app:save-token', KEY, 'Invalid token request'],
  ['app:backfill', 0, 'Choose between 1 and 200 replays'],
  ['app:backfill', 201, 'Choose between 1 and 200 replays'],
  ['app:backfill', 2.5, 'Choose between 1 and 200 replays'],
  ['app:backfill', '5', 'Choose between 1 and 200 replays'],
  ['app:set-visibility', 'Public', 'Invalid visibility'],
  ['app:set-start-with-windows', 1, 'Invalid value'],
] as const)('%s refuses %j', async (channel, payload, message) => {
  const { table, asked } = handlers();
  await expect((async () => table[channel](payload))()).rejects.toThrow(message);
  expect(asked).toEqual([]);
});

test.each([
  [` ${KEY}\n`, ''],
  ['something else', 'something else'],
])('after a key is saved, the clipboard with %j holds %j', async (copied, left) => {
  const { table, state } = handlers(copied);
  await table['app:save-token']({ token: KEY, verify: false });
  expect(state.copied).toBe(left);
});

test('a chosen folder is used and looked through at once', async () => {
  const { table, asked } = handlers();
  expect(await table['app:choose-folder'](undefined)).toBe('/new');
  expect(asked).toEqual([['setReplayDir', '/new'], ['rescan']]);
});
