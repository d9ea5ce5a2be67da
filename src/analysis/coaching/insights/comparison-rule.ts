// A habit in which players are held against the others of the same games.
import type { StatKey } from '../../stats/stat-definitions';
import type { InsightCategory } from './insight';

export interface ComparisonRule {
  id: string;
  stat: StatKey;
  /** Whether having more or less than the others is the problem. */
  problem: 'high' | 'low';
  against: 'teammates' | 'opponents';
  /** The least gap worth a tip, as a share of the others' value. */
  minRelDiff: number;
  /** How much the habit matters beside others. */
  weight: number;
  category: InsightCategory;
  /** Only games with teammates, or only duels. */
  mode?: 'teams' | 'duels';
  /** With the player's value as <me> and the others' as <other>. */
  title: string;
  tip: string;
}
