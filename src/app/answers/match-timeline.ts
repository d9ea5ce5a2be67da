// Who did what when in a match, a lane for each player.
import type { GameEvent } from '../../analysis/match/match-analysis';
import type { TabRow, TabTimeline } from '../../analysis/reports/tabs/tab-data';
import type { Team } from '../../analysis/timeline/timeline';
import { capitalised, gameClockText } from '../../shared/wording';
import { byTeamYouFirst } from './stat-maps';

/** All times are played seconds. */
export interface TimelineView {
  duration: number;
  overtime: boolean;
  lanes: {
    label: string;
    team: Team;
    isMe: boolean;
    /** With the car on the field. */
    spans: [from: number, to: number][];
    markers: { t: number; kind: GameEvent['kind']; title: string }[];
  }[];
}

/** `rows` has a row for each player of the match. */
export function timelineView(
  { duration, events, lifeSpans, overtime }: TabTimeline,
  rows: readonly TabRow[],
): TimelineView {
  const players = rows.filter(({ kind }) => kind === 'player');
  const titleOf = ({ clock, kind, victim }: TabTimeline['events'][number]) => {
    const name = players.find(({ id }) => id === victim)?.label;
    const when = `${gameClockText(clock)} ${clock < 0 ? 'OT' : 'left'}`;
    return `${capitalised(kind)}${name === undefined ? '' : ` on ${name}`} · ${when}`;
  };
  return {
    duration,
    overtime,
    lanes: byTeamYouFirst(players).map(({ id, isMe = false, label, team = 0 }) => ({
      ...{ label, team, isMe },
      spans: lifeSpans.find(({ player }) => player === id)?.spans ?? [],
      markers: events
        .filter(({ player }) => player === id)
        .map(event => ({ t: event.t, kind: event.kind, title: titleOf(event) })),
    })),
  };
}
