// A match's events and who was on the field when, on the axis of played seconds.
import { roundTo } from '../../shared/round';
import { type PlayedSeconds, playedSeconds } from '../timeline/match-time';
import { otherTeam } from '../timeline/teams';
import type { MatchTimeline, TimelinePlayer } from '../timeline/timeline';
import type { ClockMark, GameEvent, GameTimelineSummary } from './match-analysis';

/** Played seconds: a car that is gone for less was never away. */
const SAME_LIFE_GAP = 0.05;

export function summarizeTimeline(timeline: MatchTimeline): GameTimelineSummary {
  const { clock, inPlay, overtimeFrame, players } = timeline;
  const seconds = playedSeconds(timeline);
  return {
    duration: tenths(seconds.duration),
    minutes: clockMinutes(clock, seconds.played),
    ...(overtimeFrame !== null && {
      overtime: { from: tenths(seconds.played[overtimeFrame]), seconds: -clock[clock.length - 1] },
    }),
    events: gameEvents(timeline, seconds.played),
    lifeSpans: players.map(player => lifeSpans(player, inPlay, seconds)),
  };
}

function clockMinutes(clock: Int16Array, played: Float64Array): ClockMark[] {
  const minutes: ClockMark[] = [];
  for (let frame = 0; frame < clock.length; frame++) {
    if (clock[frame] % 60 !== 0 || clock[frame] === minutes.at(-1)?.clock) continue;
    minutes.push({ t: tenths(played[frame]), clock: clock[frame] });
  }
  return minutes;
}

function gameEvents(timeline: MatchTimeline, played: Float64Array): GameEvent[] {
  const { clock, goals, counterEvents, demos, players } = timeline;
  const at = (frame: number) => ({ t: tenths(played[frame]), clock: clock[frame] });
  const events: GameEvent[] = [];
  for (const { frame, team, scorer } of goals) {
    events.push({ ...at(frame), kind: 'goal', player: scorer, team });
  }
  for (const { frame, player, kind } of counterEvents) {
    if (kind !== 'goal') events.push({ ...at(frame), kind, player, team: players[player].team });
  }
  for (const { frame, attacker, victim } of demos) {
    const team = attacker === null ? otherTeam(players[victim].team) : players[attacker].team;
    events.push({ ...at(frame), kind: 'demo', player: attacker, victim, team });
  }
  return events.sort((a, b) => a.t - b.t);
}

function lifeSpans(
  { present }: TimelinePlayer,
  inPlay: Uint8Array,
  { played, duration }: PlayedSeconds,
): [number, number][] {
  const spans: [from: number, to: number][] = [];
  let born = -1;
  for (let frame = 0; frame <= present.length; frame++) {
    const alive = frame < present.length && present[frame] && inPlay[frame];
    if (alive && born < 0) born = frame;
    if (alive || born < 0) continue;
    const from = played[born];
    const to = played[frame] ?? duration;
    const last = spans.at(-1);
    if (last && from - last[1] < SAME_LIFE_GAP) last[1] = to;
    else spans.push([from, to]);
    born = -1;
  }
  return spans
    .map(([from, to]): [number, number] => [tenths(from), tenths(to)])
    .filter(([from, to]) => to > from);
}

function tenths(seconds: number): number {
  return roundTo(seconds, 1);
}
