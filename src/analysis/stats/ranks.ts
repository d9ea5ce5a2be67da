// The ranks that players are compared by.
import { isOneOf } from '../../shared/checks';

/** What a player can be at, from the lowest up. */
export const TIER_LABELS = {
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

export type Tier = keyof typeof TIER_LABELS;

export const TIERS = Object.keys(TIER_LABELS) as readonly Tier[];

/** The tiers with known population averages. */
export const RANKS = TIERS.filter(tier => tier !== 'supersonic-legend');

export type Rank = (typeof RANKS)[number];

export function isTier(value: unknown): value is Tier {
  return isOneOf(value, TIERS);
}
