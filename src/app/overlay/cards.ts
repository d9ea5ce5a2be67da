// What the cards over the game say. A card has room for a title, two lines and a footer.
import { type SaveBinding, saveKeyText } from '../../game/save-binding';
import { counted } from '../../shared/wording';
import { gamesLeft, type ReplayAlertRow } from '../answers/replay-alert';

export interface OverlayCard {
  /** Absent on a note about replays that were not saved. */
  kind?: 'save-reminder';
  title: string;
  lines: string[];
  footer?: string;
}

/** What the card's page is told: a card to show, null to let it fade, or "clear" to drop it at once. */
export type CardMessage = OverlayCard | null | 'clear';

/** The matches without a replay that can still be saved. */
export interface SaveableSummary {
  count: number;
  /** Where the oldest of them stands in Match History, 0 when there is none. */
  oldest: number;
}

const NOTE_TITLE = 'Replay not saved';
const REMINDER_TITLE = 'Save this match';
const FOOTER = 'Turn off in Veldane › Overlay › Replay alerts.';
/** The first cards ever tell how to be rid of them. */
const FOOTER_CARDS = 3;

const REMINDER_FALLBACK = 'Hold your Save Replay button once the match starts to save its replay.';
/** So much fits into the two lines of a card. */
const REMINDER_MAX_CHARS = 72;

/** Names the keys as fully as they fit. */
export function reminderLine(binding: SaveBinding): string {
  const keys = saveKeyText(binding);
  const bareKeys = saveKeyText(binding, { suffix: false });
  const lines = [
    `Hold ${keys} once the match starts to save its replay.`,
    `Hold ${keys} once the match starts.`,
    `Hold ${bareKeys} once the match starts.`,
  ];
  return (keys && lines.find(line => line.length <= REMINDER_MAX_CHARS)) || REMINDER_FALLBACK;
}

export function buildReminder(line: string, cardsEver: number): OverlayCard {
  return { kind: 'save-reminder', title: REMINDER_TITLE, lines: [line], ...footer(cardsEver) };
}

/** About matches without a replay, the newest first. */
export function buildNote(
  rows: readonly ReplayAlertRow[],
  cardsEver: number,
  saveable: SaveableSummary = { count: 0, oldest: 0 },
): OverlayCard {
  const count = Math.max(saveable.count, rows.length);
  if (rows.length === 1) {
    const lines = [matchLine(rows[0]), `Profile › Match History: ${count} unsaved, still saveable.`];
    return { title: NOTE_TITLE, lines, ...footer(cardsEver) };
  }
  const left = gamesLeft(Math.max(saveable.oldest, ...rows.map(({ position }) => position)));
  return {
    title: `${count} replays not saved`,
    lines: ['Still saveable in Match History.', `The oldest leaves it in ${counted(left, 'game')}.`],
    ...footer(cardsEver),
  };
}

/** Such as "W 3 - 1 · Mannfield · last game." */
function matchLine({ gamesSince, map, result, score, title }: ReplayAlertRow): string {
  const when = gamesSince === 0 ? 'last game' : `${gamesSince + 1} games ago`;
  if (!result || !score) return `${title} · ${when}.`;
  return `${[`${result === 'win' ? 'W' : 'L'} ${score}`, map, when].filter(Boolean).join(' · ')}.`;
}

function footer(cardsEver: number): Pick<OverlayCard, 'footer'> {
  return cardsEver < FOOTER_CARDS ? { footer: FOOTER } : {};
}
