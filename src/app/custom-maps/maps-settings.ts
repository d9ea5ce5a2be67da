// The player's choices for custom maps.
import { isAbsolute, join } from 'node:path';
import { isText } from '../../shared/checks';
import { StateFile } from '../../shared/state-file';

export interface MapsSettings {
  /** The copy of the game that the player chose by its folder. */
  installRoot: string | null;
  /** Where the last map was picked. */
  lastFolder: string | null;
  firstLoadConfirmed: boolean;
}

export class MapsSettingsFile {
  private readonly file: StateFile<MapsSettings>;

  constructor(dataDir: string) {
    this.file = new StateFile(join(dataDir, 'settings.json'));
  }

  read(): MapsSettings {
    const { firstLoadConfirmed, installRoot, lastFolder } = this.file.read();
    return {
      installRoot: pathOf(installRoot),
      lastFolder: pathOf(lastFolder),
      firstLoadConfirmed: firstLoadConfirmed === true,
    };
  }

  /** A choice that can't be saved is asked for again. */
  change(changes: Partial<MapsSettings>): void {
    try {
      this.file.change(saved => ({ ...saved, ...changes }));
    } catch {}
  }
}

function pathOf(value: unknown): string | null {
  return isText(value, 400) && isAbsolute(value) && !value.includes('\0') ? value : null;
}
