// Works the main window's page as a player would, and takes pictures of it. For the tour of a test launch.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserWindow } from 'electron';
import { settlesWithin } from '../../../shared/settles-within';

const POLL_MS = 100;
const PICTURE_MS = 5000;
const MAX_TRIES = 5;

export class PageDriver {
  constructor(
    private readonly window: BrowserWindow,
    readonly folder: string,
  ) {
    window.webContents.debugger.attach();
  }

  /** Runs a function in the page, where it knows nothing but what it's given. */
  run<Args extends unknown[], Result>(task: (...args: Args) => Result, ...args: Args): Promise<Result> {
    const given = args.map(value => JSON.stringify(value)).join(', ');
    return this.window.webContents.executeJavaScript(`(${task})(${given})`);
  }

  has(selector: string): Promise<boolean> {
    return this.run(wanted => document.querySelector(wanted) !== null, selector);
  }

  /** Whether something of that kind is in sight on the page, scrolled to or not. */
  shows(selector: string): Promise<boolean> {
    return this.run(
      wanted => [...document.querySelectorAll(wanted)].some(element => element.checkVisibility()),
      selector,
    );
  }

  /** Answers false when the time is up first. */
  async until(seconds: number, isDone: () => Promise<boolean>): Promise<boolean> {
    const end = Date.now() + seconds * 1000;
    while (!(await isDone())) {
      if (Date.now() > end) return false;
      await sleep(POLL_MS);
    }
    return true;
  }

  async click(selector: string): Promise<void> {
    const found = await this.run(wanted => {
      const element = document.querySelector<HTMLElement>(wanted);
      element?.click();
      return element !== null;
    }, selector);
    if (!found) throw new Error(`snapshot: nothing matches ${selector}`);
  }

  /** Presses a key such as "t", or "Shift+Digit2" by its place on the keyboard. */
  async press(selector: string, keys: string): Promise<void> {
    const found = await this.run(
      (wanted, pressed) => {
        const name = pressed.replace('Shift+', '');
        const init = { key: name, code: name, shiftKey: name !== pressed, bubbles: true };
        return (
          document.querySelector(wanted)?.dispatchEvent(new KeyboardEvent('keydown', init)) !== undefined
        );
      },
      selector,
      keys,
    );
    if (!found) throw new Error(`snapshot: nothing matches ${selector}`);
  }

  async scrollTo(selector: string): Promise<void> {
    await this.run(wanted => document.querySelector(wanted)?.scrollIntoView({ block: 'center' }), selector);
  }

  /** Waits until the page has drawn at that size, whatever size its window has. */
  async resize(width: number, height: number): Promise<void> {
    const size = { width, height, deviceScaleFactor: 1, mobile: false };
    await this.window.webContents.debugger.sendCommand('Emulation.setDeviceMetricsOverride', size);
    await sleep(800);
  }

  async shoot(name: string): Promise<void> {
    const { webContents } = this.window;
    let picture: string | undefined;
    const take = async () => {
      // What has just changed is in the picture after the next one.
      await this.run(() => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))));
      picture = (await webContents.debugger.sendCommand('Page.captureScreenshot')).data;
    };
    for (let tries = 0; !picture && tries < MAX_TRIES; tries++) {
      // An offscreen page that has nothing new to draw may never answer.
      webContents.invalidate();
      await settlesWithin(PICTURE_MS, take());
    }
    if (!picture) throw new Error(`snapshot: no picture of ${name}`);
    writeFileSync(join(this.folder, `${name}.png`), picture, 'base64');
  }

  write(name: string, value: unknown): void {
    writeFileSync(join(this.folder, name), `${JSON.stringify(value, null, 2)}\n`);
  }
}
