// Works the main window's page as a player would, and takes pictures of it. For the tour of a test launch.
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { BrowserWindow } from 'electron';

const POLL_MS = 100;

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

  /** Waits until the page has drawn at that size, which may be larger than the screen. */
  async resize(width: number, height: number): Promise<void> {
    if (this.isOffscreen) {
      this.window.setContentSize(width, height);
    } else {
      const size = { width, height, deviceScaleFactor: 1, mobile: false };
      await this.window.webContents.debugger.sendCommand('Emulation.setDeviceMetricsOverride', size);
    }
    await sleep(800);
  }

  async shoot(name: string): Promise<void> {
    // What has just changed is in the picture after the next one.
    await this.run(() => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))));
    const picture = await (this.isOffscreen ? this.nextPainted() : this.copied());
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
    for (;;) {
      const painted = once(webContents, 'paint');
      webContents.invalidate();
      const [, , image] = await painted;
      const size = image.getSize();
      if (size.width === width && size.height === height) return image.toPNG();
    }
  }

  write(name: string, value: unknown): void {
    writeFileSync(join(this.folder, name), `${JSON.stringify(value, null, 2)}\n`);
  }
}
