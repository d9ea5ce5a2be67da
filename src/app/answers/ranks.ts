// How the numbers of a rank are shown beside the player's own.
import {
  APPROXIMATE_NOTE,
  type BenchmarkCell,
  UNVALIDATED_MODE_NOTE,
} from '../../analysis/reports/benchmarks';
import type { RankBase } from '../../analysis/reports/rank-base';
import { TIER_LABELS, type Tier } from '../../analysis/stats/ranks';
import { modeText } from '../../shared/wording';

/** One tier's average as a page shows it. */
export interface BenchmarkText {
  text: string;
  /** Why it is missing, or what to know about it. */
  note?: string;
}

/** Stands for a value that is missing. */
const DASH = '—';

const SHORT: Record<Tier, string> = {
  ...TIER_LABELS,
  platinum: 'Plat',
  champion: 'Champ',
  'grand-champion': 'GC',
  'supersonic-legend': 'SSL',
};

/** Such as "Plat avg (2v2)". */
export function rankColumnLabel(tier: Tier, teamSize: number, unvalidated = false): string {
  return `${SHORT[tier]} avg (${modeText(teamSize)})${unvalidated ? ' (unverified)' : ''}`;
}

export function rankBaseText(base: RankBase | null | undefined): string | undefined {
  if (!base?.rank) return undefined;
  const label = TIER_LABELS[base.rank];
  if (base.estimated) return `${label} (estimated)`;
  return base.sourceLabel ? `${label} (${base.sourceLabel})` : label;
}

export function benchmarkText(
  cell: Pick<BenchmarkCell, 'value' | 'reason'> & Partial<BenchmarkCell>,
  format: (value: number) => string,
): BenchmarkText {
  const { approximate, note, reason, unvalidatedMode, value } = cell;
  if (value === null || !Number.isFinite(value)) {
    return { text: DASH, note: reason ?? 'No benchmark available.' };
  }
  if (approximate) {
    const about = note ?? APPROXIMATE_NOTE;
    return {
      text: `≈ ${format(value)}`,
      note: unvalidatedMode ? `${about} (${UNVALIDATED_MODE_NOTE})` : about,
    };
  }
  return { text: format(value), ...(unvalidatedMode && { note: UNVALIDATED_MODE_NOTE }) };
}

/** Says which rows beside the player's are averages, and of whom. */
export function rankComparisonNote(base: RankBase | null, engineNote?: string): string | undefined {
  if (engineNote) return engineNote;
  const own = rankBaseText(base);
  if (!base || !own || base.targets.length === 0) return undefined;
  const targets = base.targets
    .map(tier => (tier === 'pro' ? "pro players'" : TIER_LABELS[tier]))
    .join(' and ');
  const mode = modeText(base.teamSize);
  const rows = `Reference rows: ${targets} averages in ${mode} (ballchasing, match time)`;
  if (base.source === 'compare-with') return `${rows}, as picked under "Compare with".`;
  const text = `${rows}. Your rank: ${own}; change it in Game & replays.`;
  return base.note ? `${text} ${base.note}` : text;
}
