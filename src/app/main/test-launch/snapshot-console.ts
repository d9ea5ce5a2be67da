// In a test launch that takes pictures, keeps what the page and the main process have to say beside them.
import { appendFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { errorText } from '../diagnostics/error-text';

export function logSnapshotConsole(window: BrowserWindow, folder: string): void {
  const file = join(folder, 'console.log');
  writeFileSync(file, '');
  const add = (line: string) => appendFileSync(file, `${line}\n`);
  const addError = (error: unknown) => add(`[main] ${errorText(error)}`);
  window.webContents.on('console-message', (_event, level, message) => add(`[renderer ${level}] ${message}`));
  process.on('uncaughtException', addError);
  process.on('unhandledRejection', addError);
}
