// Installs a built map anew each time the player has saved it in UDK.
import { basename } from 'node:path';
import type { MapInstaller } from '../custom-maps/map-installer';
import {
  type BuiltMap,
  GAME_LOOK_MS,
  installBuiltMap,
  isGameInTheWay,
  type Pause,
  plainFile,
} from './built-map';
import type { WatchStatus } from './creator-status';

const LOOK_MS = 500;
/** UDK is done with a file that has stayed the same for so many looks. */
const STEADY_LOOKS = 3;
const LONGEST_MS = 24 * 60 * 60 * 1000;

export interface WatchDeps {
  installer: MapInstaller;
  now: () => Date;
  pause: Pause;
  /** The status is another. */
  changed: () => void;
  /** The watch has ended by itself. */
  ended: (reason: 'time-limit' | 'not-a-file') => void;
}

export class MapWatch {
  readonly status: WatchStatus;
  private isOver = false;

  constructor(
    private readonly map: BuiltMap,
    private readonly deps: WatchDeps,
  ) {
    this.status = {
      designId: map.designId,
      file: basename(map.path),
      since: deps.now().toISOString(),
      state: 'watching',
    };
    void this.follow();
  }

  end(): void {
    this.isOver = true;
  }

  private async follow(): Promise<void> {
    const { ended, installer, now, pause } = this.deps;
    const until = now().getTime() + LONGEST_MS;
    let seen = stateOf(this.map.path);
    let installed = seen;
    let steadyLooks = 0;
    let isOwed = false;
    for (;;) {
      await pause(LOOK_MS);
      if (this.isOver) return;
      if (now().getTime() >= until) return ended('time-limit');
      const state = stateOf(this.map.path);
      steadyLooks = state === seen ? steadyLooks + 1 : 0;
      seen = state;
      if (steadyLooks < STEADY_LOOKS) continue;
      if (state === 'gone') return ended('not-a-file');
      if (state !== installed && state !== 'empty') {
        installed = state;
        isOwed = true;
      }
      const { gameActivity } = installer.status();
      if (!isOwed || (this.status.state === 'waiting-for-close' && gameActivity !== 'not-running')) continue;
      isOwed = await this.install();
      // A look for the game has failed. Until the next, another try would end the same.
      if (isOwed && gameActivity === 'not-running') await pause(GAME_LOOK_MS);
    }
  }

  /** Answers whether it must be done again once the game is closed. */
  private async install(): Promise<boolean> {
    const { changed, installer, now } = this.deps;
    const result = await installBuiltMap(installer, this.map);
    const isInTheWay = isGameInTheWay(result);
    if (!this.isOver) {
      this.status.state = isInTheWay ? 'waiting-for-close' : 'watching';
      this.status.last = { at: now().toISOString(), result };
      changed();
    }
    return isInTheWay;
  }
}

/** Another text after each change of the file. */
function stateOf(path: string): string {
  const file = plainFile(path);
  if (!file) return 'gone';
  return file.size === 0 ? 'empty' : `${file.size} ${file.mtimeMs}`;
}
