// The real window uploads to a made-up Ballchasing on this computer.
import { chmodSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MadeService } from '../src/ballchasing/made-service';
import { madeFolder } from '../src/shared/made-folder';
import { openApp } from './open-app';

const KEY = 'made-key-0123456789';

test('a key set in the window uploads the next replay, and is never shown', async () => {
  const site = await new MadeService().listen();
  const replays = madeFolder();
  chmodSync(replays, 0o755); // root's tests open the window as another user
  const app = await openApp({
    QMT_TEST_ALLOW_UPLOADS: '1',
    QMT_TEST_BALLCHASING: site.site,
    RL_REPLAY_DIR: replays,
  });
  const state = () => app.page.evaluate(() => window.velbridge.getState());
  try {
    await expect.poll(async () => (await state()).connection).toBe('no_token');
    const saved = await app.page.evaluate(key => window.velbridge.saveToken(key, true), KEY);
    expect(saved).toMatchObject({ result: 'saved', name: 'Made Player' });
    await expect.poll(async () => (await state()).watcher.kind).toBe('watching');
    writeFileSync(join(replays, 'a.replay'), 'a replay');
    await expect.poll(async () => (await state()).stats.uploaded, { timeout: 30_000 }).toBe(1);
    expect(site.uploads).toMatchObject([{ key: KEY, fileName: 'a.replay', visibility: 'unlisted' }]);

    const report = await app.page.evaluate(() => window.velbridge.diagnosticsPreview());
    expect(report).toContain('Uploaded a.replay');
    expect(report + JSON.stringify(await state())).not.toContain(KEY);
  } finally {
    await app.close();
    await site.close();
  }
});
