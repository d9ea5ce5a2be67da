// The folders that the desktop keeps for the player's own files.
import { join } from 'node:path';
import type { App } from 'electron';

const USUAL_NAMES = { documents: 'Documents', downloads: 'Downloads' };

/** Windows names no folder that was moved to a drive which isn't connected; the usual one stands in for it. */
export function playerFolder(name: keyof typeof USUAL_NAMES, app: Pick<App, 'getPath'>): string {
  try {
    return app.getPath(name);
  } catch {
    return join(app.getPath('home'), USUAL_NAMES[name]);
  }
}
