import type { WebContents } from 'electron';
import { expect, test, vi } from 'vitest';
import { registerIpc, trustIpcPage } from './request-gate';

const registered = vi.hoisted(
  () => new Map<string, (event: unknown, payload?: unknown) => Promise<unknown>>(),
);
vi.mock('electron', () => ({
  ipcMain: { handle: (channel: string, answer: () => Promise<unknown>) => registered.set(channel, answer) },
}));

test("only the main window's page is answered", async () => {
  const page = {} as WebContents;
  const url = 'app://bundle/index.html';
  const asked: unknown[] = [];
  registerIpc({ 'app:retry-failed': payload => asked.push(payload) });
  const ask = (sender: WebContents, frame: { url: string } | null, payload?: string) =>
    registered.get('app:retry-failed')!({ sender, senderFrame: frame }, payload);

  await expect(ask(page, { url })).rejects.toThrow('Unexpected IPC sender');
  trustIpcPage(page);
  await expect(ask({} as WebContents, { url })).rejects.toThrow('Unexpected IPC sender');
  await expect(ask(page, { url: `${url}?x=1` })).rejects.toThrow('Unexpected IPC sender');
  await expect(ask(page, null)).rejects.toThrow('Unexpected IPC sender');
  expect(asked).toEqual([]);

  expect(await ask(page, { url }, 'hello')).toBe(1);
  expect(asked).toEqual(['hello']);
});
