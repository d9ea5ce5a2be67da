// What the player did in one sitting.
import type { TimeSpan } from '../../../analysis/coaching/progress/progress-data';
import type { LatestSessions, SessionSummary } from '../../../analysis/coaching/progress/session-summaries';
import { counted, numberText } from '../../../shared/wording';
import { dimensionLabel, shortPlaylistText, whenText } from './words';

export interface SessionsView {
  /** Newest first. */
  rows: SessionRow[];
  more?: string;
  empty?: string;
}

export interface SessionRow extends TimeSpan {
  when: string;
  games: string;
  record: string;
  mmr: string;
  standouts: string;
  /** The page shows only its games. */
  picked: boolean;
  /** All of it, for screen readers. */
  label: string;
}

export function sessionsView(
  { sessionCount, sessions }: LatestSessions,
  picked: TimeSpan | null,
): SessionsView {
  if (sessionCount === 0) return { rows: [], empty: 'No sessions in this view.' };
  return {
    rows: sessions.map(session => sessionRow(session, picked)),
    ...(sessionCount > sessions.length && {
      more: `Showing the newest ${sessions.length} of ${numberText(sessionCount)} sessions in this view.`,
    }),
  };
}

function sessionRow(session: SessionSummary, picked: TimeSpan | null): SessionRow {
  const { above, below, from, losses, to, wins } = session;
  const moves = session.mmr.map(({ end, playlistId, start }) => {
    const [before, after] = [start, end].map(mmr => (mmr === null ? '?' : numberText(mmr)));
    return `${shortPlaylistText(playlistId)} ${before} to ${after}`;
  });
  const when = whenText(from);
  const games = counted(session.games, 'game');
  const record = `${wins} W, ${losses} L`;
  const mmr = moves.length > 0 ? `MMR ${moves.join('; ')}` : '';
  const standouts = [
    above && `${dimensionLabel(above.id)} above your usual`,
    below && `${dimensionLabel(below.id)} below your usual`,
  ]
    .filter(Boolean)
    .join(', ');
  return {
    from,
    to,
    when,
    games,
    record,
    mmr,
    standouts,
    picked: picked?.from === from && picked.to === to,
    label: [`Show only this session: ${when}`, games, record, mmr, standouts].filter(Boolean).join(', '),
  };
}
