// Chance that repeats itself: the same games always draw the same numbers, so their report never changes.
import type { MatchMeta } from '../../match/match-meta';

/** Each call draws the next number from 0 to just below 1. */
export type Random = () => number;

/** So many draws are a short turn of the event loop. */
export const DRAWS_PER_TURN = 200_000;

/** The Mulberry32 generator. */
export function rng(seed: number): Random {
  // A plain variable would take a new heap object for each draw, as the state rarely fits a small integer.
  const state = new Uint32Array([seed]);
  return () => {
    state[0] += 0x6d2b79f5;
    let t = state[0];
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}

const FNV_BASIS = 0x811c9dc5;
const FNV_PRIME = 0x01000193;

/** The salt keeps the tests over the same games apart. */
export function seedOf(games: readonly { meta: Pick<MatchMeta, 'playedAt'> }[], salt: number): number {
  let hash = FNV_BASIS ^ salt;
  for (const { meta } of games) hash = Math.imul(hash ^ (meta.playedAt % 1000003), FNV_PRIME);
  return hash >>> 0;
}

type Shuffled = { readonly length: number; [index: number]: unknown };

export function shuffleInPlace(list: Shuffled, random: Random): void {
  for (let last = list.length - 1; last > 0; last--) {
    const other = Math.floor(random() * (last + 1));
    const moved = list[last];
    list[last] = list[other];
    list[other] = moved;
  }
}
