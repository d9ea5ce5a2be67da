// Shows what is new once after an update, and whenever the player asks.
import { fieldsForm, SavedFile } from '../../shared/saved-file';
import type { WhatsNewNotes } from './release-notes';

const MAX_FILE_BYTES = 4096;

export interface WhatsNewDeps {
  running: string;
  notes: WhatsNewNotes;
  /** Remembers the version that the player has last opened. */
  file: string;
  /** An earlier version has run here, maybe one that knew no such file. */
  ranBefore: boolean;
}

export class WhatsNew {
  private isLaunch = true;

  constructor(private readonly deps: WhatsNewDeps) {}

  view(): WhatsNewNotes | null {
    const { notes, running } = this.deps;
    return notes.version === running ? notes : null;
  }

  /** The notes to show without being asked: the first time that an updated app opens. */
  atLaunch(): WhatsNewNotes | null {
    const { file, ranBefore, running } = this.deps;
    if (!this.isLaunch) return null;
    this.isLaunch = false;
    const form = fieldsForm(({ seen }) => ({ seen }), { maxBytes: MAX_FILE_BYTES, oneLine: true });
    const saved = new SavedFile(file, form);
    const { seen } = saved.read();
    if (seen === running) return null;
    saved.tryChange(() => ({ seen: running }));
    return seen || ranBefore ? this.view() : null;
  }
}
