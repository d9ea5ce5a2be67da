import { expect, test, vi } from 'vitest';
import { packStopper } from './pack-stop';

test('leaving the page stops the sheets in the making once', async () => {
  const stop = vi.fn(async () => {});
  const packs = packStopper(stop);
  packs.left('matches');
  expect(stop).not.toHaveBeenCalled();

  let finish = (_sheet: string) => {};
  const sheet = packs.ask(() => new Promise<string>(resolve => (finish = resolve)));
  const broken = packs.ask(() => Promise.reject(new Error('no answer')));
  await expect(broken).rejects.toThrow('no answer');
  for (const tab of ['train', 'matches', 'train', 'stats']) packs.left(tab);
  expect(stop).toHaveBeenCalledTimes(1);

  finish('sheet');
  expect(await sheet).toBe('sheet');
  packs.left('matches');
  expect(stop).toHaveBeenCalledTimes(1);
  void packs.ask(() => new Promise(() => {}));
  packs.left('matches');
  expect(stop).toHaveBeenCalledTimes(2);
});
