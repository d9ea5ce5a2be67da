// The statistics of one match from the player's view: the own, the teammates' and the opponents'.
import { KeptNumbers } from '../match/kept-numbers';
import type { MatchAnalysis } from '../match/match-analysis';
import type { TimeBasis } from '../stats/counted-play';
import type { PlayerMatchStats } from '../stats/match-stats';
import { withoutStandIns } from '../stats/stand-ins';
import { STAT_DEFS, type StatDef, statDef } from '../stats/stat-definitions';

/** One statistic in one match, null where there was nothing to measure. */
export interface RoleValues {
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

/** Reads one statistic of match after match. Answers null when it isn't known who of the match is "me". */
export function roleReader(def: StatDef, basis: TimeBasis): (game: MatchAnalysis) => RoleValues | null {
  const column = columnOf(def, basis);
  const whole = def.of && columnOf(statDef(def.of), basis);

  const average = (numbers: Float64Array, players: number, me: number, isTeammate: boolean) => {
    let sum = 0;
    let count = 0;
    for (let player = 0; player < players; player++) {
      const value = numbers[column * players + player];
      const isOn = (numbers[TEAM + player] === numbers[TEAM + me]) === isTeammate && player !== me;
      if (!isOn || numbers[STAND_IN * players + player] === 1 || !Number.isFinite(value)) continue;
      const weight = whole === undefined ? 1 : numbers[whole * players + player] || 0;
      sum += weight * value;
      count += weight;
    }
    return count > 0 ? sum / count : null;
  };

  return game => {
    const numbers = GAME_NUMBERS.of(game);
    const players = numbers.length / COLUMNS.length;
    const me = game.meta.mePlayer ?? -1;
    if (me < 0 || me >= players) return null;
    const own = numbers[column * players + me];
    return {
      me: Number.isFinite(own) ? own : null,
      teammates: average(numbers, players, me, true),
      opponents: average(numbers, players, me, false),
    };
  };
}
