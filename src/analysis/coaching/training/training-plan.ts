// A training plan: the player works on one mechanic, and their next matches say whether it helped. Everything is
// counted from the match history, so that a plan outlives the replays.
import { formatLocal } from '../../match/match-meta';
import { type MechanicId, mechanicDef } from '../../mechanics/definitions';
import type { FailureMode } from '../../mechanics/failures';
import type { HistoryRow } from '../history-row';
import { newcombeZ } from '../statistics/ranges';
import { rateClumping } from '../statistics/rate-gap';

/** Known attempts that the rate before a plan is counted from. */
const BASELINE_ATTEMPTS = 30;
/** Known attempts after which the verdict falls. */
export const CHECK_ATTEMPTS = 30;
/** With fewer known attempts before the plan there is nothing to compare with. */
export const MIN_BASELINE_ATTEMPTS = 20;
const PLAN_MS = 28 * 24 * 60 * 60 * 1000;
const Z_90 = 1.645;

/** A stretch of matches with the player's attempts at one mechanic. */
export interface PlanSample {
  attempts: number;
  /** Attempts with a result. */
  known: number;
  successes: number;
  /** The matches that can show the mechanic. */
  games: number;
  /** When the first and the last of them began; null without any. */
  from: number | null;
  to: number | null;
}

const VERDICTS = ['better', 'worse', 'same'] as const;
export type Verdict = (typeof VERDICTS)[number];

export const OUTCOMES = [...VERDICTS, 'not-enough', 'no-baseline', 'stopped'] as const;
export type Outcome = (typeof OUTCOMES)[number];

export interface TrainingPlan {
  id: string;
  createdAt: number;
  mechanic: MechanicId;
  /** What most often went wrong, where the mechanic was one of the player's weakest. */
  failureMode: FailureMode | null;
  /** A drill of the catalog, or `OWN_SHEET_ID`. */
  drillId: string | null;
  /** The mechanic was not one of the player's weakest. */
  handPicked: boolean;
  /** The attempts before the plan, as counted when it began. */
  baseline: PlanSample;
  /** The days on which the player did the drill, by their own word. */
  reports: { at: number; kind: 'did-it' }[];
  /** Null while the plan is open, as is `outcome`. */
  closedAt: number | null;
  outcome: PlanOutcome | null;
}

export interface PlanOutcome {
  kind: Outcome;
  /** The attempts since the plan began. */
  check: PlanSample;
}

/** How an open plan stands; `check` holds the attempts since it began. */
export type PlanState = { check: PlanSample } & (
  | { kind: 'checking' }
  /** With too few attempts before the plan, nothing but counting is left; `done` when that has ended. */
  | { kind: 'no-baseline'; done: boolean }
  | { kind: 'verdict'; verdict: Verdict }
  | { kind: 'timed-out' }
);

/** A measure has no attempts to count. */
export function plannable(id: MechanicId): boolean {
  return mechanicDef(id)?.kind === 'attempts';
}

/** The latest matches before `start` that hold enough attempts, or all there are. */
export function baselineAt(rows: readonly HistoryRow[], id: MechanicId, start: number): PlanSample {
  const before = rows.filter(({ at }) => at < start).sort((a, b) => b.at - a.at);
  return sample(before, id, BASELINE_ATTEMPTS);
}

/** The first matches after `start` that hold enough attempts, or all until the deadline. */
export function checkWindow(rows: readonly HistoryRow[], id: MechanicId, start: number): PlanSample {
  const since = rows.filter(({ at }) => at > start && at <= planDeadline(start)).sort((a, b) => a.at - b.at);
  return sample(since, id, CHECK_ATTEMPTS);
}

export function planDeadline(start: number): number {
  return start + PLAN_MS;
}

/** The matches that can show the mechanic, the oldest first. */
export function attemptsByGame(rows: readonly HistoryRow[], id: MechanicId) {
  return rows
    .flatMap(row => {
      const counts = mechanicCounts(row, id);
      return counts ? { at: row.at, ...counts } : [];
    })
    .sort((a, b) => a.at - b.at);
}

/** Counts whole matches, in their order, until `enough` attempts are known. */
function sample(rows: readonly HistoryRow[], id: MechanicId, enough: number): PlanSample {
  const counted: PlanSample = { attempts: 0, known: 0, successes: 0, games: 0, from: null, to: null };
  for (const row of rows) {
    const counts = mechanicCounts(row, id);
    if (!counts) continue;
    if (counted.known >= enough) break;
    counted.attempts += counts.attempts;
    counted.known += counts.known;
    counted.successes += counts.successes;
    counted.games++;
    counted.from = Math.min(row.at, counted.from ?? row.at);
    counted.to = Math.max(row.at, counted.to ?? row.at);
  }
  return counted;
}

/** Null for a match that can't show the mechanic, or isn't played on a usual field. */
export function mechanicCounts({ mech, std }: HistoryRow, id: MechanicId) {
  const counts = std ? mech?.[id] : undefined;
  if (!counts) return null;
  const [attempts, impact, noImpact, failed] = counts;
  return { attempts, known: impact + noImpact + failed, successes: impact };
}

/**
 * What the change from the baseline amounts to, and where the true change lies. Attempts count for less by the
 * factor `clumped`, as those of one evening share its ups and downs.
 */
export function verdictOf(
  baseline: PlanSample,
  check: PlanSample,
  clumped = 1,
): { verdict: Verdict; range: [lo: number, hi: number] } {
  const [now, before] = [check, baseline].map(({ known, successes }) => [
    successes / clumped,
    known / clumped,
  ]);
  const range = newcombeZ(now[0], now[1], before[0], before[1], Z_90);
  return { verdict: range[0] > 0 ? 'better' : range[1] < 0 ? 'worse' : 'same', range };
}

export function planState(
  rows: readonly HistoryRow[],
  { baseline, createdAt, mechanic }: Pick<TrainingPlan, 'mechanic' | 'createdAt' | 'baseline'>,
  now: number,
): PlanState {
  const check = checkWindow(rows, mechanic, createdAt);
  const isFull = check.known >= CHECK_ATTEMPTS;
  const isPast = now >= planDeadline(createdAt);
  if (baseline.known < MIN_BASELINE_ATTEMPTS) return { kind: 'no-baseline', check, done: isFull || isPast };
  if (isFull) {
    // A change since the plan began is what it is for, not one of the usual ups and downs.
    const before = attemptsByGame(rows, mechanic).filter(({ at }) => at < createdAt);
    const clumped = rateClumping(
      before.map(({ at }) => at),
      before,
    );
    return { kind: 'verdict', check, verdict: verdictOf(baseline, check, clumped).verdict };
  }
  return { kind: isPast ? 'timed-out' : 'checking', check };
}

/** The outcome that a plan has come to by itself; undefined while it has none. */
export function outcomeOf(state: PlanState): Outcome | undefined {
  switch (state.kind) {
    case 'verdict':
      return state.verdict;
    case 'timed-out':
      return 'not-enough';
    case 'no-baseline':
      return state.done ? 'no-baseline' : undefined;
    case 'checking':
      return undefined;
  }
}

/** How to close a plan that is done: with the match that completed it, or at its deadline. Null for one that runs. */
export function closing(state: PlanState, createdAt: number): { at: number; outcome: PlanOutcome } | null {
  const kind = outcomeOf(state);
  if (!kind) return null;
  const { check } = state;
  const isFull = check.known >= CHECK_ATTEMPTS && check.to !== null;
  return { at: isFull ? check.to! : planDeadline(createdAt), outcome: { kind, check } };
}

/** A day of the player's calendar, such as "2026-11-22". */
export function localDay(at: number): string {
  return formatLocal(at).slice(0, 10);
}
