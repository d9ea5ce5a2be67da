import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import * as fs from 'node:fs/promises';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { listReplayFiles } from './replay-listing';

vi.mock('node:fs/promises', async importOriginal => {
  const original = await importOriginal<typeof fs>();
  return { ...original, stat: vi.fn(original.stat) };
});

let home: string;
let demos: string;
beforeEach(() => {
  home = madeFolder();
  demos = join(home, 'Demos');
  mkdirSync(demos);
  for (const name of ['a', 'b', 'c']) writeFileSync(join(demos, `${name}.replay`), name);
});
afterEach(() => {
  vi.resetAllMocks();
});

const failure = (code: string) => Object.assign(new Error(code), { code });

it('leaves out a replay that was just removed, and names one that is only locked', async () => {
  vi.mocked(fs.stat).mockRejectedValueOnce(failure('ENOENT')).mockRejectedValueOnce(failure('EACCES'));
  const { files, unread } = await listReplayFiles(demos);
  expect([files.length, unread.length]).toEqual([1, 1]);
  expect(basename(unread[0])).toMatch(/^[abc]\.replay$/);
});

it('fails when the drive is unplugged meanwhile, instead of finding no replays', async () => {
  vi.mocked(fs.stat).mockImplementationOnce(async () => {
    renameSync(demos, join(home, 'unplugged'));
    throw failure('ENOENT');
  });
  await expect(listReplayFiles(demos)).rejects.toThrow('ENOENT');
});

it('keeps no more than two threads busy with a drive that stops answering after many quick answers', async () => {
  for (let file = 0; file < 100; file++) writeFileSync(join(demos, `${file}.replay`), '');
  const answer = vi.mocked(fs.stat).getMockImplementation()!;
  let asked = 0;
  const silence = new Promise<never>(() => {});
  vi.mocked(fs.stat).mockImplementation(path => (++asked > 60 ? silence : answer(path)));
  void listReplayFiles(demos).catch(() => {});
  await expect.poll(() => asked).toBeGreaterThan(60);
  expect(asked - 60).toBeLessThanOrEqual(2);
});
