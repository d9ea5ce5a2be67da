import { chmodSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { isLinux } from '../src/shared/platform';
import { type OpenApp, openApp, runApp } from './open-app';

describe('the main window', () => {
  let app: OpenApp;
  beforeAll(async () => {
    app = await openApp();
  });
  afterAll(() => app.close());

  test('its page reaches the app through the bridge alone', async () => {
    const about = await app.page.evaluate(() => window.velbridge.about());
    expect(about.line).toMatch(/^Veldane \d+\.\d+\.\d+.* · engine \d/);
    const ways = await app.page.evaluate(() => [
      'require' in window,
      'process' in window,
      window.open('https://example.com'),
    ]);
    expect(ways).toEqual([false, false, null]);
  });

  test('its page can not be led elsewhere', async () => {
    const address = await app.page.evaluate(async () => {
      location.assign('https://example.com');
      await window.velbridge.about();
      return location.href;
    });
    expect(address).toBe('app://bundle/index.html');
  });

  test('a refusal reaches the page in plain words', async () => {
    const opening = app.page.evaluate(() =>
      window.velbridge.openExternal('https://evil.example').catch(error => error.message),
    );
    expect(await opening).toBe("That link can't be opened from the app");
  });

  test('what is copied for a bug report is what was shown', async () => {
    const copied = await app.page.evaluate(async () => {
      const shown = await window.velbridge.diagnosticsPreview();
      await window.velbridge.copyDiagnostics();
      return { shown, text: await navigator.clipboard.readText() };
    });
    expect(copied.shown).toMatch(/^Veldane diagnostics/);
    expect(copied.text).toBe(copied.shown);
  });

  test('another address gets no answer, even in the same window', async () => {
    const answer = await app.page.evaluate(async () => {
      history.replaceState(null, '', '?other');
      return window.velbridge.about().catch(error => error.message);
    });
    expect(answer).toBe('Unexpected IPC sender');
  });
});

test('a launch that takes pictures keeps what the page says', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'veldane-pictures-'));
  chmodSync(folder, 0o777); // the app may run as another user
  const app = await openApp({ QMT_APP_SNAPSHOT: folder });
  await app.page.evaluate(() => console.warn('the ball is gone'));
  await expect
    .poll(() => readFileSync(join(folder, 'console.log'), 'utf8'))
    .toMatch(/^\[renderer .+\] the ball is gone$/m);
  await app.close();
  rmSync(folder, { recursive: true });
});

test('closing the window ends the app', async () => {
  const app = await openApp();
  expect(await app.close()).toMatchObject({ code: 0 });
});

test('a second start leaves it to the first', async () => {
  const first = await openApp();
  expect(await first.startAgain()).toMatchObject({ code: 0 });
  expect(await first.page.evaluate(() => window.velbridge.testHooks())).toBe(true);
  await first.close();
});

test('a test start without a scratch folder ends and says why', async () => {
  expect(await runApp(['--test-hooks'])).toEqual({
    code: 2,
    output: expect.stringContaining('Test launches must set QMT_APP_HOME'),
  });
});

// Elsewhere these would open the app on the data of whoever runs the tests.
test.runIf(isLinux()).each([
  ['the sandbox', ['--no-sandbox'], {}, 'Veldane needs the Linux sandbox'],
  ['a folder for its data', [], { XDG_CONFIG_HOME: '/dev/null' }, "Veldane couldn't start."],
])('a start without %s ends and says why', async (_, args, env, reason) => {
  expect(await runApp(args, env)).toEqual({ code: 1, output: expect.stringContaining(reason) });
});
