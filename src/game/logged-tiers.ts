// Ranks as the game logs them: 1 to 21 are the three divisions of seven ranks in turn, 22 is the top.
import type { MmrReading } from './game-log-records';

const RANKS = ['Bronze', 'Silver', 'Gold', 'Platinum', 'Diamond', 'Champion', 'Grand Champion'];
const DIVISIONS = ['I', 'II', 'III'];
const TOP_TIER = 22;
const TOP_RANK = 'Supersonic Legend';

/** A tier such as "Grand Champion II". */
export function tierName(tier: number | null): string | null {
  const rank = rankOf(tier);
  return rank === null || rank === TOP_RANK ? rank : `${rank} ${DIVISIONS[(tier! - 1) % 3]}`;
}

/** A tier's rank without its division, as an id: "grand-champion". */
export function tierMajor(tier: number | null): string | null {
  return rankOf(tier)?.toLowerCase().replace(' ', '-') ?? null;
}

function rankOf(tier: number | null): string | null {
  return tier === TOP_TIER ? TOP_RANK : (RANKS[Math.floor(((tier ?? 0) - 1) / 3)] ?? null);
}

/**
 * Whether a playlist's logged tiers go up and down with its rating. In some playlists the game logs the
 * tier of another one. Expects the playlist's readings, oldest first.
 */
export function tierTracksPlaylist(readings: readonly Pick<MmrReading, 'tier' | 'mmr'>[]): boolean {
  let changes = 0;
  for (let index = 1; index < readings.length; index++) {
    const [before, after] = [readings[index - 1], readings[index]];
    if (before.tier === null || after.tier === null || before.tier === after.tier) continue;
    if (Math.sign(after.tier - before.tier) !== Math.sign(after.mmr - before.mmr)) return false;
    changes++;
  }
  return changes > 0;
}
