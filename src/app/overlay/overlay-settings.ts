// The player's choices about the notes over the game, and what the app remembers of showing them.
import { isOneOf, isWhole } from '../../shared/checks';
import { asObject } from '../../shared/json';
import { fieldsForm, SavedFile } from '../../shared/saved-file';
import { CORNERS, type Corner } from './card-place';

export const OVERLAY_SETTINGS_FILE = 'overlay-settings.json';
const MAX_FILE_BYTES = 4096;
const MAX_SHOWINGS = 1_000_000;

/** The content of the file, in this order. */
export interface OverlaySettings {
  enabled: boolean;
  corner: Corner;
  /** Cards shown in the life of the app. */
  showingsEver: number;
  fullscreenNoteDismissed: boolean;
  recordingOfferDismissed: boolean;
}

/** What the page sees and sets. */
export type OverlayChoice = Pick<OverlaySettings, 'enabled' | 'corner'>;

/** Notes above every page, which stay away once dismissed. */
export type HomeNoteKind = 'fullscreen-note' | 'recording-offer';

export interface OverlayChange extends Partial<OverlayChoice> {
  dismiss?: HomeNoteKind;
}

export class OverlaySettingsFile {
  current: Readonly<OverlaySettings>;
  private readonly file: SavedFile<OverlaySettings>;
  private failed = false;

  constructor(
    path: string,
    private readonly note: (text: string) => void,
  ) {
    this.file = new SavedFile(path, fieldsForm(settingsOf, { maxBytes: MAX_FILE_BYTES }));
    this.current = this.file.read();
  }

  /** What can't be saved still applies until the app closes. */
  change(change: Partial<OverlaySettings>): void {
    const settings = { ...this.current, ...change };
    if (JSON.stringify(settings) === JSON.stringify(this.current)) return;
    this.current = settings;
    this.file.tryChange(
      () => settings,
      reason => {
        // Each card is counted in the file: the player hears of one failure.
        if (this.failed) return;
        this.failed = true;
        this.note(
          `Couldn't save the Replay alerts setting${reason || ' (busy)'}; it applies until Veldane closes.`,
        );
      },
    );
  }
}

/** Takes each field for itself: one that makes no sense costs only itself. */
function settingsOf(saved: Record<string, unknown>): OverlaySettings {
  const { enabled, corner, showingsEver: count } = saved;
  return {
    enabled: typeof enabled === 'boolean' ? enabled : true,
    corner: isOneOf(corner, CORNERS) ? corner : CORNERS[0],
    showingsEver: isWhole(count) ? Math.min(count, MAX_SHOWINGS) : 0,
    fullscreenNoteDismissed: saved.fullscreenNoteDismissed === true,
    recordingOfferDismissed: saved.recordingOfferDismissed === true,
  };
}

/** What the page asks for, as far as it makes sense. */
export function overlayChange(payload: unknown): OverlayChange {
  const { enabled, corner, dismiss } = asObject(payload);
  return {
    ...(typeof enabled === 'boolean' && { enabled }),
    ...(isOneOf(corner, CORNERS) && { corner }),
    ...(isOneOf<HomeNoteKind>(dismiss, ['fullscreen-note', 'recording-offer']) && { dismiss }),
  };
}
