import { chmodSync, copyFileSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { AREA_NAMES } from '../src/app/renderer/shell/page-list';
import { itWithRealReplays, madeFolder, REAL_REPLAYS } from '../src/shared/made-folder';
import { runApp } from './open-app';

itWithRealReplays(
  'the tour leaves a picture of every page and viewer, and meets no error',
  async () => {
    const folder = madeFolder();
    chmodSync(folder, 0o777); // the app may run as another user
    copyFileSync(join(REAL_REPLAYS, '140a5.replay'), join(folder, '140a5.replay'));
    const { code, output } = await runApp(['--test-hooks'], {
      ...{ QMT_APP_HOME: join(folder, 'data'), QMT_APP_SNAPSHOT: folder, RL_REPLAY_DIR: folder },
    });
    expect(code, output).toBe(0);
    // Without Discord and without moments to check, two pages are not there.
    const pages = Object.keys(AREA_NAMES).filter(page => !['account', 'review'].includes(page));
    const more = ['match-moment', 'match-mini-replay', 'match-camera', 'viewer3d-playing', 'stats-2v2'];
    expect(readdirSync(folder)).toEqual(
      expect.arrayContaining([...pages, ...more].map(name => `${name}.png`)),
    );
    expect(readFileSync(join(folder, 'console.log'), 'utf8')).not.toMatch(/^\[(?:main|renderer 3)\]/m);
  },
  600_000,
);
