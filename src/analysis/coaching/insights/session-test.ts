// Whether the player wins less after something that happened in the same session, such as a loss.
import { sum } from '../../../shared/numbers';
import { normalP } from '../statistics/distributions';
import type { InsightCandidate } from './insight';
import {
  isComparable,
  isWin,
  type ResultGame,
  usualWinRates,
  type WinRateQuestion,
  winRateCandidate,
} from './win-rates';

/** Which of two groups the game at a place of its session is in, -1 for none. Per game 1 for a win, else 0. */
export type SessionRule = (won: readonly number[], place: number) => number;

/**
 * Null when either group has too few games. Players stop when they have had enough, often after a loss, which would
 * make shuffled sessions look unlike real ones. So each result is held against what the games before it let expect.
 */
export function sessionCandidate(
  question: WinRateQuestion,
  sessions: readonly ForecastSession[],
  labels: readonly [string, string],
  groupOf: SessionRule,
): InsightCandidate | null {
  const groups = labels.map(label => ({ label, games: 0, wins: 0, expected: 0, variance: 0 }));
  for (const { chances, won } of sessions) {
    for (let place = 0; place < won.length; place++) {
      const group = groups[groupOf(won, place)];
      if (!group) continue;
      const chance = chances[place];
      group.games++;
      group.wins += won[place];
      group.expected += chance;
      group.variance += chance * (1 - chance);
    }
  }
  if (!groups.every(isComparable)) return null;
  const [first, second] = groups.map(({ expected, games, wins }) => (wins - expected) / games);
  const squaredError = sum(groups.map(({ games, variance }) => variance / games ** 2));
  const p = squaredError > 0 ? normalP((first - second) / Math.sqrt(squaredError)) : 1;
  return winRateCandidate(question, groups, p);
}

/** Game by game the result, and the chance of a win from the mode and from how the session went up to then. */
export interface ForecastSession {
  won: readonly number[];
  chances: readonly number[];
}

export function forecastSessions(sessions: readonly (readonly ResultGame[])[]): ForecastSession[] {
  const usual = usualWinRates(sessions.flat());
  const played = sessions.map(session => ({
    won: session.map(isWin),
    usual: session.map(({ meta }) => usual.get(meta.teamSize)!),
  }));
  const unevenness = varianceOfSessions(played);
  return played.map(session => ({ won: session.won, chances: forecasts(session, unevenness) }));
}

/** Game by game the result, and how often the player wins in its mode. */
interface PlayedSession {
  won: readonly number[];
  usual: readonly number[];
}

/** By how much the chance of a win varies from session to session: only then do results of one go together. */
function varianceOfSessions(sessions: readonly PlayedSession[]): number {
  let pairs = 0;
  let together = 0;
  for (const { won, usual } of sessions) {
    // A game may well have to do with the one before it: that is what is asked.
    let earlier = 0;
    for (let place = 2; place < won.length; place++) {
      earlier += won[place - 2] - usual[place - 2];
      pairs += place - 1;
      together += earlier * (won[place] - usual[place]);
    }
  }
  return pairs > 0 ? Math.max(0, together / pairs) : 0;
}

function forecasts({ usual, won }: PlayedSession, unevenness: number): number[] {
  let surplus = 0;
  let variance = 0;
  return usual.map((rate, place) => {
    const form = unevenness > 0 && place > 0 ? surplus / (variance / place / unevenness + place) : 0;
    surplus += won[place] - rate;
    variance += rate * (1 - rate);
    return Math.min(1, Math.max(0, rate + form));
  });
}
