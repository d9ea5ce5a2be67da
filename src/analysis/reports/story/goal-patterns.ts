// What several goals of a match have in common, in words.
import type { StoryGoal } from './key-moments';
import type { ToldFactor, ToldKind } from './told-factors';

export interface GoalPattern {
  kind: ToldKind;
  goals: StoryGoal[];
}

/** How a phrase completes "two goals came ...". */
type Phrases = Partial<Record<ToldKind, string>>;

const NUMBER_WORDS = ['no', 'one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten'];
/** More would be a list and no headline. */
const MAX_PATTERNS = 2;

export function inWords(count: number): string {
  return NUMBER_WORDS[count] ?? String(count);
}

/** The most frequent first. */
export function goalPatterns(
  goals: readonly StoryGoal[],
  isMeant: (factor: ToldFactor) => boolean,
): GoalPattern[] {
  const patterns = new Map<ToldKind, StoryGoal[]>();
  for (const goal of goals) {
    for (const kind of new Set(goal.factors.filter(isMeant).map(factor => factor.kind))) {
      patterns.set(kind, [...(patterns.get(kind) ?? []), goal]);
    }
  }
  return [...patterns]
    .map(([kind, withIt]) => ({ kind, goals: withIt }))
    .sort((a, b) => b.goals.length - a.goals.length);
}

/**
 * Such as "two of the three goals against came with you ahead of the ball, and two after a 50/50 you lost"; empty
 * when nothing stands out. `share` names so many of the goals.
 */
export function commonPattern(
  patterns: readonly GoalPattern[],
  phrases: Phrases,
  total: number,
  share: (count: number) => string,
): string {
  const told = patterns.filter(({ goals, kind }) => phrases[kind] && goals.length >= Math.min(2, total));
  const leading = told.filter(({ goals }) => goals.length === told[0].goals.length).slice(0, MAX_PATTERNS);
  return leading
    .map(({ goals, kind }, index) => {
      if (index === 0) return `${share(goals.length)} came ${phrases[kind]}`;
      return `and ${total === 1 ? 'also' : inWords(goals.length)} ${phrases[kind]}`;
    })
    .join(', ');
}
