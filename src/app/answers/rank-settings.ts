// The player's rank in each mode, as the settings show it.
import type { ReplayLibrary } from '../../analysis/library/library';
import { TIER_LABELS, TIERS, type Tier } from '../../analysis/stats/ranks';
import { rankBaseText } from './ranks';

export interface RankSetting {
  teamSize: number;
  /** The saved rank; empty for an automatic one. */
  choice: Tier | '';
  /** The rank in use. */
  current: string;
  options: { value: Tier | ''; label: string }[];
}

const RANKED_SIZES = [1, 2, 3];

export function rankSettingsAnswer({ ranks, settings }: ReplayLibrary): Promise<RankSetting[]> {
  return Promise.all(
    RANKED_SIZES.map(async teamSize => {
      const base = await ranks.getRankBase(teamSize);
      const isLogged = base.source === 'provider';
      const automatic = isLogged
        ? 'Automatic (from your MMR)'
        : base.source === 'setting'
          ? 'Automatic (your MMR in the game logs, or your stats)'
          : 'Estimated from your stats';
      return {
        teamSize,
        choice: settings.getMyRank(teamSize) ?? '',
        current:
          (isLogged && base.rank ? TIER_LABELS[base.rank] : rankBaseText(base)) ??
          'not enough games to estimate',
        options: [
          { value: '', label: automatic },
          ...TIERS.map(tier => ({ value: tier, label: TIER_LABELS[tier] })),
        ],
      };
    }),
  );
}
