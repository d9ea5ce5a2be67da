// Games of a player who is like everybody else, but for the habits that a test gives them.
import type { MatchAnalysis } from '../../match/match-analysis';
import type { MatchResult } from '../../match/match-meta';
import { benchmark } from '../../reports/benchmarks';
import { madeGame } from '../../reports/made-games';
import { FIELD_DEFS, type FieldKey, type Quantity } from '../../stats/stat-definitions';
import type { Team } from '../../timeline/timeline';
import { inverseNormal } from '../statistics/distributions';
import { type Random, rng } from '../statistics/seeded-random';

export type Numbers = Record<FieldKey, number>;

interface Season {
  seed: number;
  games: number;
  /** Changes the player's own numbers of one game. */
  habit?: (mine: Numbers, result: MatchResult) => void;
}

const TYPICAL: Record<Quantity, number> = {
  ...{ count: 5, points: 400, amount: 600, 'boost-level': 50, fraction: 0.3 },
  ...{ time: 60, distance: 3000, speed: 1400, ratio: 1, setting: 1 },
};
/** Of a normal spread, as a share of the typical value. */
const SPREAD = 0.3;
const MINUTES = 5;

/** Sessions of 1 to 9 games in all modes, with results by coin. */
export function madeSeason({ seed, games, habit }: Season): MatchAnalysis[] {
  const random = rng(seed);
  const pick = (choices: number) => Math.floor(random() * choices);
  const season: MatchAnalysis[] = [];
  let playedAt = Date.UTC(2025, 0, 1);
  for (let left = 0; season.length < games; left--) {
    if (left === 0) {
      left = 1 + pick(9);
      playedAt += (8 + pick(40)) * 3_600_000;
    }
    const teamSize = 1 + pick(3);
    const result = pick(2) ? 'win' : 'loss';
    const players = Array.from({ length: 2 * teamSize }, (_, player) => ({
      team: (player < teamSize ? 0 : 1) as Team,
      numbers: madeNumbers(teamSize, random),
    }));
    habit?.(players[0].numbers, result);
    const local = new Date(playedAt);
    const when = { playedAt, localHour: local.getUTCHours(), localWeekday: local.getUTCDay() };
    const game = madeGame({ ...when, teamSize, result, players, ranked: pick(4) > 0 });
    const team = () => ({ coach: { doubleCommitsPerMin: random(), padDoubleStacksPerMin: random() } });
    season.push({ ...game, teams: [team(), team()] } as MatchAnalysis);
    playedAt += 7 * 60_000;
  }
  return season;
}

/** Everybody plays at the same rank. */
function madeNumbers(teamSize: number, random: Random): Numbers {
  const numbers = {} as Numbers;
  const draw = (typical: number) => Math.max(0, typical * (1 + SPREAD * inverseNormal(random())));
  const average = (key: string) => benchmark(teamSize, 'platinum', key);
  for (const { key, quantity } of FIELD_DEFS) numbers[key] = draw(average(key) ?? TYPICAL[quantity]);
  numbers['movement.countPowerslide'] = draw(MINUTES * (average('movement.powerslidesPerMin') ?? 0));
  return numbers;
}
