// Works the main window's page as a player would, and takes pictures of it. For the tour of a test launch.
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserWindow } from 'electron';
import { settlesWithin } from '../../../shared/settles-within';

const POLL_MS = 100;
/** Longer than a page waits before it marks itself as loading. */
const QUIET_MS = 400;
/** A match that plays goes on changing. */
const SETTLE_MS = 10_000;
const PICTURE_MS = 30_000;

export class PageDriver {
  private readonly isOffscreen: boolean;

  constructor(
    private readonly window: BrowserWindow,
    readonly folder: string,
  ) {
    this.isOffscreen = window.webContents.isOffscreen();
    if (!this.isOffscreen) window.webContents.debugger.attach();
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

  /** Waits until the page shows all that it has loaded. */
  async settle(): Promise<void> {
    const settled = (quietMs: number, maxMs: number) =>
      new Promise<void>(resolve => {
        const end = performance.now() + maxMs;
        let changedAt = performance.now();
        const observer = new MutationObserver(() => {
          changedAt = performance.now();
        });
        observer.observe(document.body, {
          attributes: true,
          characterData: true,
          childList: true,
          subtree: true,
        });
        const timer = setInterval(() => {
          const now = performance.now();
          const isLoading = [...document.querySelectorAll('[data-loading]')].some(view =>
            view.checkVisibility(),
          );
          if (now < end && (isLoading || now < changedAt + quietMs)) return;
          clearInterval(timer);
          observer.disconnect();
          resolve();
        }, 50);
      });
    await this.run(settled, QUIET_MS, SETTLE_MS);
  }

  async click(selector: string): Promise<void> {
    const found = await this.run(wanted => {
      const element = document.querySelector<HTMLElement>(wanted);
      element?.click();
      return element !== null;
    }, selector);
    if (!found) throw new Error(`snapshot: nothing matches ${selector}`);
  }

  /** Types a text or chooses from a list, of which the page hears by the event. */
  async fill(selector: string, value: string, event: 'input' | 'change'): Promise<void> {
    const found = await this.run(
      (wanted, text, name) => {
        const field = document.querySelector<HTMLInputElement | HTMLSelectElement>(wanted);
        if (field) field.value = text;
        return field?.dispatchEvent(new Event(name, { bubbles: true })) !== undefined;
      },
      selector,
      value,
      event,
    );
    if (!found) throw new Error(`snapshot: nothing matches ${selector}`);
  }

  /** Presses a key such as "t", or "Shift+Digit2" by its place on the keyboard. */
  async press(selector: string, keys: string, times = 1): Promise<void> {
    const found = await this.run(
      (wanted, pressed, count) => {
        const name = pressed.replace('Shift+', '');
        const init = { key: name, code: name, shiftKey: name !== pressed, bubbles: true };
        const element = document.querySelector(wanted);
        for (let left = count; left > 0; left--) element?.dispatchEvent(new KeyboardEvent('keydown', init));
        return element !== null;
      },
      selector,
      keys,
      times,
    );
    if (!found) throw new Error(`snapshot: nothing matches ${selector}`);
  }

  async scrollTo(selector: string): Promise<void> {
    await this.run(wanted => document.querySelector(wanted)?.scrollIntoView({ block: 'center' }), selector);
  }

  /** Waits until the page has drawn at that size, which may be larger than the screen. */
  async resize(width: number, height: number): Promise<void> {
    if (this.isOffscreen) {
      this.window.setContentSize(width, height);
    } else {
      const size = { width, height, deviceScaleFactor: 1, mobile: false };
      await this.window.webContents.debugger.sendCommand('Emulation.setDeviceMetricsOverride', size);
    }
    await this.settle();
  }

  async shoot(name: string): Promise<void> {
    // What has just changed is in the picture after the next one.
    await this.run(() => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))));
    let picture: Buffer | undefined;
    const take = async () => {
      picture = await (this.isOffscreen ? this.nextPainted() : this.copied());
    };
    await settlesWithin(PICTURE_MS, take());
    if (!picture) throw new Error(`snapshot: no picture of ${name}`);
    writeFileSync(join(this.folder, `${name}.png`), picture);
  }

  private async copied(): Promise<Buffer> {
    const { data } = await this.window.webContents.debugger.sendCommand('Page.captureScreenshot');
    return Buffer.from(data, 'base64');
  }

  /**
   * An offscreen page hands over what it paints. A copy of it, asked for after a change of size, would crash the
   * process that stands in for a graphics card.
   */
  private async nextPainted(): Promise<Buffer> {
    const { webContents } = this.window;
    const [width, height] = this.window.getContentSize();
    // The first may have been on its way already.
    for (let count = 1; ; count++) {
      const painted = once(webContents, 'paint');
      webContents.invalidate();
      const [, , image] = await painted;
      const size = image.getSize();
      if (count > 1 && size.width === width && size.height === height) return image.toPNG();
    }
  }

  write(name: string, value: unknown): void {
    writeFileSync(join(this.folder, name), `${JSON.stringify(value, null, 2)}\n`);
  }
}
