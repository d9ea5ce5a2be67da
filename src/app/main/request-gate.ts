// Requests from pages: only the main window's own page is ever answered.
import { ipcMain, type WebContents } from 'electron';
import type { HandlerTable } from '../ipc/channels';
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
