// The statistics of one match from the player's view: the own, the teammates' and the opponents'. Reports that go
// through thousands of matches many times have them kept, as most of their time would go into looking each up.
import { inTurns } from '../../shared/in-turns';
import type { MatchAnalysis } from '../match/match-analysis';
import type { TimeBasis } from '../stats/counted-play';
import type { PlayerMatchStats } from '../stats/match-stats';
import { STAT_DEFS, type StatDef } from '../stats/stat-definitions';
import { meanOf } from './column-means';
import { type MatchRoles, rolesOf } from './match-roles';

/** One statistic in one match, null where there was nothing to measure. */
export interface RoleValues {
  me: number | null;
  /** Of several players, the mean. */
  teammates: number | null;
  opponents: number | null;
}

interface KeptNumbers {
  /** Who "me" was: the player may change that. */
  mePlayer: number | null;
  /** For each of `STAT_DEFS` its three values, NaN for null. */
  values: Float64Array;
}

const KEPT: Record<TimeBasis, WeakMap<MatchAnalysis, KeptNumbers>> = {
  match: new WeakMap(),
  live: new WeakMap(),
};
const PLACES = new Map(STAT_DEFS.map((def, stat) => [def, 3 * stat]));

export async function keepNumbers(games: readonly MatchAnalysis[], basis: TimeBasis): Promise<void> {
  for await (const game of inTurns(games)) {
    if (keptValues(game, basis)) continue;
    const roles = rolesOf(game);
    if (!roles) continue;
    const values = new Float64Array(3 * STAT_DEFS.length);
    for (const [def, place] of PLACES) {
      const { me, teammates, opponents } = read(roles, def, basis);
      values[place] = me ?? Number.NaN;
      values[place + 1] = teammates ?? Number.NaN;
      values[place + 2] = opponents ?? Number.NaN;
    }
    KEPT[basis].set(game, { mePlayer: game.meta.mePlayer, values });
  }
}

/** Null when it isn't known who of the match is "me". */
export function roleValues(game: MatchAnalysis, def: StatDef, basis: TimeBasis): RoleValues | null {
  const kept = keptValues(game, basis);
  if (kept) {
    const place = PLACES.get(def)!;
    return {
      me: known(kept[place]),
      teammates: known(kept[place + 1]),
      opponents: known(kept[place + 2]),
    };
  }
  const roles = rolesOf(game);
  return roles && read(roles, def, basis);
}

function keptValues(game: MatchAnalysis, basis: TimeBasis): Float64Array | null {
  const kept = KEPT[basis].get(game);
  return kept?.mePlayer === game.meta.mePlayer ? kept.values : null;
}

function known(value: number): number | null {
  return Number.isNaN(value) ? null : value;
}

/** Reads one player's value. */
export function valueIn(player: PlayerMatchStats, def: StatDef, basis: TimeBasis): number | null {
  // The live record has the groups that differ, each with all that its statistics are made of.
  const isLive = basis === 'live' && player.live !== undefined && def.group in player.live;
  return def.get(isLive ? (player.live as PlayerMatchStats) : player) ?? null;
}

function read({ me, teammates, opponents }: MatchRoles, def: StatDef, basis: TimeBasis): RoleValues {
  const value = (player: PlayerMatchStats) => valueIn(player, def, basis);
  return { me: value(me), teammates: meanOf(teammates, value), opponents: meanOf(opponents, value) };
}
