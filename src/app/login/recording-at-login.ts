// Matches are only recorded while one of our apps is open, so one of them should start when the player logs in:
// Veldane Uploader where it is installed, else Veldane itself.
import { readFileSync, statSync } from 'node:fs';
import { join, win32 } from 'node:path';
import { isText } from '../../shared/checks';
import { asObject, parseJson } from '../../shared/json';
import { isLinux } from '../../shared/platform';
import { isLoginExe } from './login-target';
import type { LoginItem, LoginItemStore } from './own-login-item';

/** Null on Linux, where nothing starts at login. */
export type RecordingAutostart = null | {
  /** Whether the app starts that records the player's matches. */
  starts: boolean;
  /** The Uploader's program. Without one, that app is Veldane. */
  uploader?: string;
};

export interface RecordingAtLoginDeps {
  /** The folder that both apps share. */
  storeDir: string;
  items: LoginItemStore;
  /** The id of Veldane Uploader among the programs that start at login. */
  uploaderId: string;
  /** Veldane's own start at login. */
  own: { get(): boolean; set(on: boolean): void };
  platform?: NodeJS.Platform;
}

/** The names under which it was published. */
const UPLOADER_EXE = /^(hollisend|hollisend uploader|veldane uploader)\.exe$/i;

export function recordingAtLogin({ items, own, platform, storeDir, uploaderId }: RecordingAtLoginDeps) {
  const itemOf = (path: string): LoginItem => ({ path, args: ['--minimized'], name: uploaderId });
  const get = (): RecordingAutostart => {
    if (isLinux(platform)) return null;
    const uploader = findUploader(storeDir);
    return uploader ? { starts: items.get(itemOf(uploader)), uploader } : { starts: own.get() };
  };
  return {
    get,
    enable(): RecordingAutostart {
      if (isLinux(platform)) return null;
      const uploader = findUploader(storeDir);
      if (uploader) items.set({ ...itemOf(uploader), openAtLogin: true });
      else own.set(true);
      return get();
    },
  };
}

/** The Uploader leaves word of where it is. Nothing else is ever started in its place. */
function findUploader(storeDir: string): string | undefined {
  try {
    const { exe } = asObject(parseJson(readFileSync(join(storeDir, 'uploader-app.json'), 'utf8')));
    const isUploader = isText(exe) && isLoginExe(exe) && UPLOADER_EXE.test(win32.basename(exe));
    return isUploader && statSync(exe).isFile() ? exe : undefined;
  } catch {
    return undefined;
  }
}
