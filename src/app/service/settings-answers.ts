// What the player has set for the coach: their ranks, which tips they want and how the match list shows.
import { TIER_LABELS, TIERS, type Tier } from '../../analysis/stats/ranks';
import { rankBaseText } from '../views/ranks';
import type { AnalysisService } from './analysis-service';

export interface RankSetting {
  teamSize: number;
  /** The saved rank; empty for an automatic one. */
  choice: Tier | '';
  /** The rank in use. */
  current: string;
  options: { value: Tier | ''; label: string }[];
}

const RANKED_SIZES = [1, 2, 3];

export function rankSettings({ library }: AnalysisService): Promise<RankSetting[]> {
  return Promise.all(
    RANKED_SIZES.map(async teamSize => {
      const base = await library.ranks.getRankBase(teamSize);
      const isLogged = base.source === 'provider';
      const automatic = isLogged
        ? 'Automatic (from your MMR)'
        : base.source === 'setting'
          ? 'Automatic (your MMR in the game logs, or your stats)'
          : 'Estimated from your stats';
      return {
        teamSize,
        choice: library.settings.getMyRank(teamSize) ?? '',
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

export function setMyRank(service: AnalysisService, teamSize: number, rank: Tier | null): void {
  service.library.settings.setMyRank(teamSize, rank);
  service.changed();
}

export function setLossSpecificTips(service: AnalysisService, on: boolean): void {
  service.library.settings.setLossSpecificTips(on);
  service.changed();
}
