// What a launch of the app knows from its first moment, and what it has running.
import type { BrowserWindow } from 'electron';
import type { AppLog } from './app-log';
import type { BuildValues } from './build-values';
import type { FlavourPolicy } from './flavour';
import type { LaunchHooks } from './launch-hooks';
import type { NativeDialogs } from './native-dialogs';
import type { QuitHold } from './quit-hold';
import type { PrivateTexts } from './redact-line';
import type { Services } from './services';

export interface Launch {
  readonly build: BuildValues;
  readonly policy: FlavourPolicy;
  readonly hooks: LaunchHooks;
  /** The environment by which data folders are found. */
  readonly dataEnv: NodeJS.ProcessEnv;
  readonly log: AppLog;
  /** What must not leave the machine, as of now. */
  readonly privateTexts: () => PrivateTexts;
  readonly dialogs: NativeDialogs;
  /** Opens a page in the player's browser. */
  readonly openExternal: (url: string) => Promise<void>;
  /** Held while the sandbox is probed with a window of its own. */
  readonly sandboxProbe: QuitHold;
  readonly services: Services;
  /** Set once its page has loaded. Until then the app hasn't started. */
  mainWindow?: BrowserWindow;
}
