// A coaching tip with the numbers behind it, and the test that tells it from chance.
import type { BenchmarkCell } from '../../reports/benchmarks';
import type { StatUnit } from '../../stats/stat-units';
import { type Severity, sampleFactor, severityOf } from '../statistics/tests-of-difference';

export interface Insight {
  /** The same for every player, such as "in-front-of-ball". */
  id: string;
  category: InsightCategory;
  severity: Severity;
  /** Cohen's d, or Cohen's h for win rates. */
  effectSize: number;
  title: string;
  /** What to do about it. */
  tip: string;
  evidence: InsightEvidence;
  /** In games. */
  sampleSize: number;
  /** 1 minus the chance that the finding is chance. */
  confidence: number;
  /** The effect size, at most 1. */
  magnitude: number;
  /** Ranks tips of the same severity. */
  impact: number;
  /** Whether it rests on what replays show, or on results, which other matches have too. */
  basis: 'replays' | 'results';
}

export type InsightCategory =
  'positioning' | 'boost' | 'movement' | 'core' | 'kickoff' | 'camera' | 'trend' | 'schedule' | 'mindset';

export interface InsightEvidence {
  /** The key of a statistic, "team." and a team's field, or "winRate". */
  stat: string;
  statLabel: string;
  unit: StatUnit;
  value: number;
  valueText: string;
  comparisons: Comparison[];
  rankBenchmarks?: {
    teamSize: number;
    /** The player's mean in games of that team size. */
    you: number | null;
    cells: BenchmarkCell[];
  };
}

export interface Comparison {
  label: string;
  value: number;
  valueText: string;
}

/** One test made. It counts even when it has nothing to tell, as more tests give more chance findings. */
export interface InsightCandidate {
  p: number;
  insight?: Insight;
}

/** The fewest games that say anything. */
export const MIN_GAMES = 10;
/** The fewest wins, losses or games of a group that are compared with others. */
export const MIN_GROUP_GAMES = 8;
/** Differences smaller than this, in standard deviations, are not worth a tip. */
export const MIN_EFFECT_SIZE = 0.2;
/** The share of chance findings that is accepted on Coaching; the Train page accepts as many. */
export const FALSE_DISCOVERIES = 0.025;

interface Finding extends Pick<Insight, 'id' | 'category' | 'effectSize' | 'title' | 'tip' | 'evidence'> {
  sampleSize: number;
  p: number;
  /** How much the habit matters beside others. */
  weight: number;
  basis?: Insight['basis'];
}

export function insightOf({ p, weight, basis = 'replays', ...finding }: Finding): Insight {
  const { effectSize, sampleSize } = finding;
  const confidence = 1 - p;
  const magnitude = Math.min(1, effectSize);
  const impact = magnitude * confidence * sampleFactor(sampleSize) * weight;
  return { ...finding, severity: severityOf(effectSize), confidence, magnitude, impact, basis };
}

/** By how much a value differs, as a share of what it is compared with. */
export function relativeGap(difference: number, compared: number): number {
  return Math.abs(difference) / Math.max(Math.abs(compared), 1e-9);
}

/** A label without what it has in parentheses. */
export function plainLabel(label: string): string {
  return label.replace(/\s*\([^)]*\)/g, '');
}
