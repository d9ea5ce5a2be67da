// How much a player did for the result of one match, from 0 to 100.
import { sum } from '../../shared/numbers';
import type { AccountabilityMistake } from './accountability-report';
import type { MatchTrack, TrackEvent } from './match-track';

export const CONTRIBUTION = { goal: 3, assist: 2, save: 2, shot: 1 };
/** Whoever played for less is rated as if for this long, or a single shot would make a star. */
export const RATING_MIN_SECONDS = 180;
/** What a player does is rated by this many seconds. */
export const RATED_SECONDS = 300;
/** So far from nothing either way a rating has covered three quarters of its way. */
const RATING_SCALE = 15;

export interface PlayerPart {
  goals: number;
  assists: number;
  saves: number;
  /** On target, goals included. */
  shots: number;
  weightedMistakes: number;
  /** On the field in live play. */
  seconds: number;
  teamSize: number;
}

export function rating({
  goals,
  assists,
  saves,
  shots,
  weightedMistakes,
  seconds,
  teamSize,
}: PlayerPart): number {
  const contribution =
    CONTRIBUTION.goal * goals +
    CONTRIBUTION.assist * assists +
    CONTRIBUTION.save * saves +
    CONTRIBUTION.shot * Math.max(0, shots - goals);
  const rate = ((contribution - weightedMistakes) * RATED_SECONDS) / Math.max(RATING_MIN_SECONDS, seconds);
  // The more players, the fewer of the match's plays are one's own.
  const adjusted = (rate * Math.max(1, teamSize)) / 2;
  return Math.round(50 + 50 * Math.tanh(adjusted / RATING_SCALE));
}

export function playerPart(
  track: MatchTrack,
  player: number,
  mistakes: readonly AccountabilityMistake[],
  teamSize: number,
): PlayerPart {
  const count = (kind: TrackEvent['kind']) =>
    track.events.filter(event => event.kind === kind && 'player' in event && event.player === player).length;
  return {
    goals: count('goal'),
    assists: count('assist'),
    saves: count('save'),
    shots: count('shot'),
    weightedMistakes: sum(mistakes.map(({ weight }) => weight)),
    seconds: secondsOnField(track, player),
    teamSize,
  };
}

function secondsOnField({ played, live, cars }: MatchTrack, player: number): number {
  const { alive } = cars[player];
  let seconds = 0;
  for (let sample = 1; sample < played.length; sample++) {
    if (alive[sample - 1] && live[sample - 1]) seconds += played[sample] - played[sample - 1];
  }
  return seconds;
}
