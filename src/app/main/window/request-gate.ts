// The main window's page and the main process: only that page's requests are ever answered.
import { ipcMain, type WebContents } from 'electron';
import type { HandlerTable, PushEvent, PushEvents } from '../../ipc/channels';
import { PAGE_URL } from './app-scheme';

let trustedPage: WebContents | undefined;

/** Names the one page whose requests are answered. Until then all are refused. */
export function trustIpcPage(page: WebContents): void {
  trustedPage = page;
}

export function registerIpc(table: Partial<HandlerTable>): void {
  for (const [channel, handler] of Object.entries(table)) {
    ipcMain.handle(channel, async (event, payload: unknown) => {
      const ours = event.sender === trustedPage && event.senderFrame?.url === PAGE_URL;
      if (!ours) throw new Error('Unexpected IPC sender');
      return handler(payload);
    });
  }
}

/** Tells the page something it didn't ask for. A page that isn't there misses it, and asks when it starts. */
export function pushToPage<E extends PushEvent>(event: E, value: PushEvents[E]): void {
  if (trustedPage && !trustedPage.isDestroyed()) trustedPage.send(event, value);
}
