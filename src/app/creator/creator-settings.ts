// Where the player has exported designs to, and which built maps they have picked for them.
import { join, win32 } from 'node:path';
import { isText } from '../../shared/checks';
import { asObject } from '../../shared/json';
import { fieldsForm, SavedFile } from '../../shared/saved-file';
import { isDesignId } from './check-piece';

export interface CreatorSettings {
  /** The folder of each design's last export, by the design's id. */
  exports: Map<string, string>;
  /** The map file that was picked for each design. */
  udk: Map<string, string>;
  /** Where the last export was made. */
  exportParent?: string;
}

export class CreatorSettingsFile {
  private readonly file: SavedFile<CreatorSettings>;
  /** What can't be saved holds until the app closes. */
  readonly current: CreatorSettings;

  constructor(dir: string) {
    this.file = new SavedFile(join(dir, 'settings.json'), fieldsForm(settingsOf));
    this.current = this.file.read();
  }

  change(edit: (settings: CreatorSettings) => void): void {
    edit(this.current);
    const { exportParent, exports, udk } = this.current;
    this.file.tryChange(() => ({
      schema: 1,
      exports: Object.fromEntries(exports),
      udk: Object.fromEntries(udk),
      exportParent,
    }));
  }
}

function settingsOf({ exportParent, exports, udk }: Record<string, unknown>): CreatorSettings {
  return {
    exports: pathsById(exports),
    udk: pathsById(udk),
    ...(isPath(exportParent) && { exportParent }),
  };
}

function pathsById(value: unknown): Map<string, string> {
  const entries = Object.entries(asObject(value));
  return new Map(
    entries.filter((entry): entry is [string, string] => isDesignId(entry[0]) && isPath(entry[1])),
  );
}

/** Windows' rules take in those of Linux. */
function isPath(value: unknown): value is string {
  return isText(value, 999) && win32.isAbsolute(value) && !/\p{Cc}/u.test(value);
}
