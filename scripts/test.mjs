// `npm test`: sets up what is missing, then checks format, lint and types and runs every test, the ones in
// the real window included.
import { readyApp } from './ready-app.mjs';
import { run } from './setup.mjs';

const electron = await readyApp();
try {
  run('npx', ['biome', 'ci', '.']);
  run('npx', ['tsc']);
  run('npx', ['vitest', 'run']);
  run('npx', ['vitest', 'run', '--config', 'e2e/vitest.config.ts'], {
    env: { ...process.env, VELDANE_ELECTRON: electron },
  });
} catch (error) {
  // The tool has already said what is wrong.
  process.exit(error.status ?? 1);
}
