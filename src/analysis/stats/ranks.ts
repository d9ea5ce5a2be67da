// The ranks that players are compared by.

/** The ranks with known population averages. */
export const RANKS = [
  'bronze',
  'silver',
  'gold',
  'platinum',
  'diamond',
  'champion',
  'grand-champion',
  'pro',
] as const;

export type Rank = (typeof RANKS)[number];

/** What a player can be at: the ranks, and the one that has no averages of its own. */
export const TIERS = [
  'bronze',
  'silver',
  'gold',
  'platinum',
  'diamond',
  'champion',
  'grand-champion',
  'supersonic-legend',
  'pro',
] as const;

export type Tier = (typeof TIERS)[number];

export const TIER_LABELS: Readonly<Record<Tier, string>> = {
  bronze: 'Bronze',
  silver: 'Silver',
  gold: 'Gold',
  platinum: 'Platinum',
  diamond: 'Diamond',
  champion: 'Champion',
  'grand-champion': 'Grand Champion',
  'supersonic-legend': 'Supersonic Legend',
  pro: 'Pro',
};

export function isTier(value: unknown): value is Tier {
  return (TIERS as readonly unknown[]).includes(value);
}
