// Tells the save tracker of new replay files, and of which match each is. Replays are read one at a time, because
// each is held in memory whole.
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { isGuid } from '../../game/game-log-records';
import type { ReplaySaveTracker } from '../../game/save-tracker';
import { errorCode } from '../../shared/file-errors';

/** A replay is written in several steps. Each further try waits that much longer. */
const SETTLE_MS = 2000;
const TRIES = 4;
/** No player saves that many at once: it is a folder being copied in. */
const MAX_WAITING = 64;

export interface NewReplaysDeps {
  tracker: ReplaySaveTracker;
  /** The match that a replay's header names. Rejects while the replay can't be read. */
  readGuid: (file: string) => Promise<string | null>;
  /** Adds a line to the player's activity list. */
  note: (text: string) => void;
}

interface SettledReplay {
  file: string;
  attempt: number;
}

export class NewReplays {
  /** By lower-case path, as `settled`, the oldest first. */
  private readonly settling = new Map<string, NodeJS.Timeout>();
  private readonly settled = new Map<string, SettledReplay>();
  private reading = false;
  private stopped = false;

  constructor(private readonly deps: NewReplaysDeps) {}

  /** A replay was made, changed or removed. */
  changed(file: string): void {
    this.settle({ file, attempt: 1 });
  }

  stop(): void {
    this.stopped = true;
    for (const timer of this.settling.values()) clearTimeout(timer);
    this.settled.clear();
  }

  private settle(replay: SettledReplay): void {
    const key = replay.file.toLowerCase();
    if (this.stopped || this.settled.has(key)) return;
    if (this.settling.has(key)) clearTimeout(this.settling.get(key));
    else if (this.settling.size + this.settled.size >= MAX_WAITING) this.forgetOldest();
    const timer = setTimeout(() => {
      this.settling.delete(key);
      this.settled.set(key, replay);
      void this.readSettled();
    }, SETTLE_MS * replay.attempt);
    this.settling.set(key, timer.unref());
  }

  private forgetOldest(): void {
    const [settled] = this.settled.keys();
    const [settling] = this.settling.keys();
    if (settled !== undefined) {
      this.settled.delete(settled);
    } else {
      clearTimeout(this.settling.get(settling));
      this.settling.delete(settling);
    }
  }

  private async readSettled(): Promise<void> {
    if (this.reading) return;
    this.reading = true;
    // Those that settle meanwhile get their turn too.
    for (const [key, replay] of this.settled) {
      this.settled.delete(key);
      await this.read(replay).catch(error =>
        this.deps.note(`Couldn't check a new replay for the unsaved-replay alert (${errorCode(error)}).`),
      );
    }
    this.reading = false;
  }

  private async read({ attempt, file }: SettledReplay): Promise<void> {
    const { readGuid, tracker } = this.deps;
    const status = await stat(file).catch(() => undefined);
    // A replay that is copied in keeps its time, and may be of any day.
    if (!status || tracker.isBefore(status.mtimeMs)) return;
    let guid: string | null | undefined;
    try {
      guid = await readGuid(file);
    } catch {
      if (attempt < TRIES) return this.settle({ file, attempt: attempt + 1 });
      // It was saved all the same: its match must not be reported for ever.
    }
    if (!this.stopped) tracker.saved({ id: replayId(file), file, at: status.mtimeMs, guid });
  }
}

/** The id by which the game's log names a saved replay. */
function replayId(file: string): string | null {
  const id = basename(file)
    .replace(/\.replay$/i, '')
    .toUpperCase();
  return isGuid(id) ? id : null;
}
