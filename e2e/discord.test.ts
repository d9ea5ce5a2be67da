// The real window tells a made-up Discord what the player does.
import { chmodSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openDiscord } from '../src/app/discord/made-discord';
import { openApp } from './open-app';

test.runIf(process.platform === 'linux')(
  'friends see which page is open, until the player says no',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'veldane-discord-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const endpoint = join(folder, 'discord-ipc-0');
    const discord = await openDiscord(endpoint);
    // The app may run as another user.
    for (const path of [folder, endpoint]) chmodSync(path, 0o777);

    const { page } = await openApp({ QMT_TEST_PRESENCE: '1', XDG_RUNTIME_DIR: folder });
    await expect.poll(() => discord.activities).toMatchObject([{ details: 'Going over coaching notes' }]);
    await page.getByRole('button', { name: 'Discord' }).click();
    await page.getByText('Showing on Discord.').waitFor();
    await page.getByLabel('Show Veldane on my Discord profile').uncheck();
    await expect.poll(() => discord.activities.slice(1)).toEqual([null]);
    await page.getByText('Off. Veldane sends nothing to Discord').waitFor();
  },
);
