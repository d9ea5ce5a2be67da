// Starts the built app for a test, with all its data in a scratch folder.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { openWindow } from '../scripts/window.mjs';

export interface OpenApp {
  /** The main window's page. */
  page: Page;
  /** Starts the app once more on the same data. */
  startAgain(): Promise<Ending>;
  /** Closes the window as a player does, and answers how the app ended. */
  close(): Promise<Ending>;
}

export interface Ending {
  code: number | null;
  /** What the app printed. */
  output: string;
}

export async function openApp(env: NodeJS.ProcessEnv = {}): Promise<OpenApp> {
  const home = scratchHome();
  const start = () =>
    startApp(['--test-hooks', '--remote-debugging-port=0'], home, {
      QMT_APP_HOME: join(home, 'data'),
      ...env,
    });
  const app = start();
  const address = await app.printed(/DevTools listening on (\S+)/);
  const browser = await chromium.connectOverCDP(address, { noDefaults: true });
  const page = await mainPage(() => browser.contexts()[0].pages());
  return {
    page,
    startAgain: () => start().ended,
    async close() {
      await page.evaluate(() => window.close()).catch(() => {}); // the page is gone before it can answer
      const ending = await app.ended;
      rmSync(home, { recursive: true, force: true });
      return ending;
    },
  };
}

/** Starts the app and waits until it ends by itself. */
export async function runApp(args: string[], env: NodeJS.ProcessEnv = {}): Promise<Ending> {
  const home = scratchHome();
  const ending = await startApp(args, home, env).ended;
  rmSync(home, { recursive: true, force: true });
  return ending;
}

function scratchHome(): string {
  return mkdtempSync(join(tmpdir(), 'veldane-test-'));
}

function startApp(args: string[], home: string, env: NodeJS.ProcessEnv) {
  const electron = process.env.VELDANE_ELECTRON;
  if (!electron) throw new Error('These tests run with "npm test", which finds an Electron for them.');
  const child = openWindow(electron, args, { env, home, stdio: 'pipe' });
  process.once('exit', () => child.kill()); // a test that failed may have left it running
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.on('data', chunk => {
      output += chunk;
    });
  }
  const ended = new Promise<Ending>(resolve => child.on('close', code => resolve({ code, output })));
  return {
    ended,
    async printed(pattern: RegExp): Promise<string> {
      while (child.exitCode === null) {
        const found = pattern.exec(output);
        if (found) return found[1];
        await sleep(20);
      }
      throw new Error(`The app ended early:\n${output}`);
    },
  };
}

/** The first page is the one that probes the sandbox, and it soon goes. */
async function mainPage(pages: () => Page[]): Promise<Page> {
  for (;;) {
    const page = pages().find(open => open.url() === 'app://bundle/index.html');
    if (page) {
      await page.waitForLoadState();
      return page;
    }
    await sleep(20);
  }
}
