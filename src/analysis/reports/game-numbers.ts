// The statistics of games from the player's view: the own, the teammates' and the opponents'.
import { KeptNumbers } from '../match/kept-numbers';
import type { MatchAnalysis } from '../match/match-analysis';
import type { MatchResult } from '../match/match-meta';
import type { TimeBasis } from '../stats/counted-play';
import type { PlayerMatchStats } from '../stats/match-stats';
import { withoutStandIns } from '../stats/stand-ins';
import { STAT_DEFS, type StatDef, statDef } from '../stats/stat-definitions';

/** One statistic in one game; null where there was nothing to measure. */
export interface StatRow {
  matchId: string;
  playedAt: number;
  result: MatchResult;
  me: number | null;
  /** Of several players, the mean. */
  teammates: number | null;
  opponents: number | null;
}

const TIMED = STAT_DEFS.filter(({ timed }) => timed);
const COLUMNS = [
  ...['team', 'stand-in'],
  ...STAT_DEFS.map(({ key }) => key),
  ...TIMED.map(({ key }) => `${key} in live play`),
];
const [TEAM, STAND_IN, FIRST_STAT] = COLUMNS.keys();
const FIRST_LIVE = FIRST_STAT + STAT_DEFS.length;

export const GAME_NUMBERS = new KeptNumbers('statistics', COLUMNS, ({ players }) => {
  const regulars = withoutStandIns(players);
  return players.map(player => {
    // The live record has the groups that differ, each with all that its statistics are made of.
    const live = (player.live ?? player) as PlayerMatchStats;
    return [
      ...[player.team, regulars.includes(player) ? 0 : 1],
      ...STAT_DEFS.map(({ get }) => get(player)),
      ...TIMED.map(({ get }) => get(live)),
    ];
  });
});

function columnOf(def: StatDef, basis: TimeBasis): number {
  return basis === 'live' && def.timed
    ? FIRST_LIVE + TIMED.indexOf(def)
    : FIRST_STAT + STAT_DEFS.indexOf(def);
}

/** What a player of a game is to the one who is followed through the games. */
const [ME, TEAMMATE, OPPONENT, NOBODY] = [0, 1, 2, 3];

/**
 * The games in which it is known who is "me". What a game consists of lies all over the memory, and a report goes
 * through the same games dozens of times: here is what it takes, side by side.
 */
class Lineup {
  private readonly ids: string[] = [];
  private readonly results: MatchResult[] = [];
  private readonly playedAt: number[] = [];
  private readonly isStandard: boolean[] = [];
  private readonly numbers: Float64Array[] = [];
  /** Of every player, one game after the other. */
  private readonly roles: number[] = [];

  constructor(games: readonly MatchAnalysis[]) {
    for (const game of games) {
      const { id, mePlayer, playedAt, result, standardArena } = game.meta;
      const team = GAME_NUMBERS.at(game, TEAM, mePlayer);
      if (team === null) continue;
      const numbers = GAME_NUMBERS.of(game);
      const players = numbers.length / COLUMNS.length;
      this.ids.push(id);
      this.results.push(result);
      this.playedAt.push(playedAt);
      this.isStandard.push(standardArena);
      this.numbers.push(numbers);
      for (let player = 0; player < players; player++) {
        const other = numbers[TEAM * players + player] === team ? TEAMMATE : OPPONENT;
        const isStandIn = numbers[STAND_IN * players + player] === 1;
        this.roles.push(player === mePlayer ? ME : isStandIn ? NOBODY : other);
      }
    }
  }

  rows(def: StatDef, basis: TimeBasis): StatRow[] {
    const column = columnOf(def, basis);
    const whole = def.of && columnOf(statDef(def.of), basis);
    const sums = [0, 0, 0, 0];
    const weights = [0, 0, 0, 0];
    const mean = (role: number) => (weights[role] > 0 ? sums[role] / weights[role] : null);
    const rows: StatRow[] = [];
    let first = 0;
    for (let game = 0; game < this.ids.length; game++) {
      const numbers = this.numbers[game];
      const players = numbers.length / COLUMNS.length;
      sums.fill(0);
      weights.fill(0);
      for (let player = 0; player < players; player++) {
        const value = numbers[column * players + player];
        if (!Number.isFinite(value)) continue;
        const weight = whole === undefined ? 1 : numbers[whole * players + player] || 0;
        const role = this.roles[first + player];
        sums[role] += weight * value;
        weights[role] += weight;
      }
      first += players;
      // Other arenas have other distances and pads, but a goal is a goal.
      if (!this.isStandard[game] && def.group !== 'core') continue;
      rows.push({
        matchId: this.ids[game],
        playedAt: this.playedAt[game],
        result: this.results[game],
        me: mean(ME),
        teammates: mean(TEAMMATE),
        opponents: mean(OPPONENT),
      });
    }
    return rows;
  }
}

/** By list of games: when a match comes, goes or is taken for another player, there is a new one. */
const LINEUPS = new WeakMap<readonly MatchAnalysis[], Lineup>();

/** One statistic through the games in which it is known who is "me". */
export function statRows(
  games: readonly MatchAnalysis[],
  key: string,
  basis: TimeBasis = 'match',
): StatRow[] {
  const lineup = LINEUPS.get(games) ?? new Lineup(games);
  LINEUPS.set(games, lineup);
  return lineup.rows(statDef(key), basis);
}
