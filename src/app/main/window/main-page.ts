// The main window's page: loads it, and loads it again when the window would otherwise stay empty.
import type { BrowserWindow } from 'electron';
import type { AppLog } from '../diagnostics/app-log';
import { errorText } from '../diagnostics/error-text';
import { PAGE_URL } from './app-scheme';
import type { NativeDialogs } from './native-dialogs';

export async function loadMainPage(window: BrowserWindow): Promise<void> {
  let closing = false;
  window.once('close', () => {
    closing = true;
  });
  try {
    await window.loadURL(PAGE_URL);
  } catch (error) {
    // A player who closes the window right away has not met an error.
    if (!closing) throw error;
  }
}

export function keepMainPage(
  window: BrowserWindow,
  { dialogs, log }: { dialogs: NativeDialogs; log: AppLog },
): void {
  let crashes = 0;
  const loadAgain = () =>
    loadMainPage(window).catch(error =>
      log.write('error', `Couldn't load the page again: ${errorText(error)}`),
    );

  // Electron asks nobody before a page goes to "about:blank".
  window.webContents.on('did-navigate', (_event, address) => {
    if (address !== PAGE_URL) void loadAgain();
  });
  window.webContents.on('render-process-gone', async () => {
    crashes++;
    if (crashes === 1 || (await wantsToGoOn(dialogs))) await loadAgain();
    else window.close();
  });
}

async function wantsToGoOn(dialogs: NativeDialogs): Promise<boolean> {
  const buttons = ['Load the page again', 'Quit'];
  const pressed = await dialogs.ask({
    type: 'error',
    title: 'Veldane',
    message: "Veldane's page has stopped working again.",
    detail: 'Your saved data is not affected.',
    buttons,
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  });
  return pressed === 0;
}
