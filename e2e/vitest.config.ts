import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['e2e/**/*.test.ts'],
    globalSetup: 'e2e/setup.mjs',
    // On Windows all apps share one clipboard.
    fileParallelism: process.platform !== 'win32',
    // An app is several processes, and draws without a graphics card.
    maxWorkers: '50%',
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
  },
});
