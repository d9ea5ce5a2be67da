// Keeps what the player is told of replays that they didn't save, and what they have read of it.
import { ReplaySaveTracker } from '../../game/save-tracker';
import { keepNewest } from '../../shared/keep-newest';
import { Listeners } from '../../shared/listeners';
import { fieldsForm, SavedFile } from '../../shared/saved-file';
import { type MatchInfo, type ReplayAlertView, replayAlertView } from '../answers/replay-alert';

export const REPLAY_ALERT_FILE = 'replay-alert.json';
/** A match that has just ended may not be known yet. */
const DESCRIBE_TRIES = 3;
const MAX_KEPT = 100;
const MAX_FILE_BYTES = 4096;

export interface ReplayAlertDeps {
  /** Remembers across launches that the player has seen the tip on saving replays. */
  file: string;
  describe: (guid: string) => Promise<MatchInfo | undefined>;
  /** Adds a line to the player's activity list. */
  note: (text: string) => void;
}

export class ReplayAlert {
  readonly tracker = new ReplaySaveTracker();
  private readonly info = new Map<string, MatchInfo>();
  private readonly asked = new Map<string, number>();
  private readonly dismissed = new Set<string>();
  private readonly listeners = new Listeners<ReplayAlertView>();
  private readonly saved: SavedFile<{ tipSeen: boolean }>;
  private tipSeen: boolean;
  private enabled = true;

  constructor(private readonly deps: ReplayAlertDeps) {
    const form = fieldsForm(({ tipSeen }) => ({ tipSeen: tipSeen === true }), {
      maxBytes: MAX_FILE_BYTES,
      oneLine: true,
    });
    this.saved = new SavedFile(deps.file, form);
    this.tipSeen = this.saved.read().tipSeen;
    this.tracker.onChange(() => void this.describeMissed().then(() => this.emit()));
  }

  view(): ReplayAlertView {
    const { dismissed, info, tipSeen } = this;
    const { banner, ...view } = replayAlertView(this.tracker.missed(), { dismissed, info, tipSeen });
    return banner && this.enabled ? { ...view, banner } : view;
  }

  /** Answers how to stop listening. */
  onChange(listener: (view: ReplayAlertView) => void): () => void {
    return this.listeners.add(listener);
  }

  /** Whether the player wants the banner. The matches are known either way. */
  setEnabled(on: boolean): void {
    if (on === this.enabled) return;
    this.enabled = on;
    this.emit();
  }

  /** The player has read the banner. A match that is missed later brings it back. */
  dismiss(): ReplayAlertView {
    for (const { guid } of this.tracker.missed()) this.dismissed.add(guid);
    if (!this.tipSeen) {
      this.tipSeen = true;
      this.saved.tryChange(
        () => ({ tipSeen: true }),
        reason =>
          this.deps.note(`Couldn't save that the replay tip was seen${reason}; it shows again next time.`),
      );
    }
    return this.emit();
  }

  private emit(): ReplayAlertView {
    const view = this.view();
    this.listeners.tell(view);
    return view;
  }

  private async describeMissed(): Promise<void> {
    const unknown = this.tracker
      .missed()
      .map(({ guid }) => guid)
      .filter(guid => !this.info.has(guid) && (this.asked.get(guid) ?? 0) < DESCRIBE_TRIES);
    for (const guid of unknown) {
      this.asked.set(guid, (this.asked.get(guid) ?? 0) + 1);
      const info = await this.deps.describe(guid).catch(() => undefined);
      if (info) this.info.set(guid, info);
    }
    keepNewest(this.info, MAX_KEPT);
    keepNewest(this.asked, MAX_KEPT);
  }
}
