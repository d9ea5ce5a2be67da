import { expect, test } from 'vitest';
import type { HistoryRow } from '../history-row';
import { madeHistoryRow } from '../made-history-row';
import {
  baselineAt,
  checkWindow,
  closing,
  outcomeOf,
  type PlanSample,
  planDeadline,
  planState,
  verdictOf,
} from './training-plan';

const START = 1_000_000;
const DEADLINE = planDeadline(START);

/** A match with so many failed saves and successful ones. */
function saves(at: number, known: number, successes = 0, change: Partial<HistoryRow> = {}): HistoryRow {
  return madeHistoryRow(`at ${at}`, {
    at,
    mech: { V1: [known + 1, successes, 0, known - successes] },
    ...change,
  });
}

function sampleOf(known: number, successes = 0): PlanSample {
  return { attempts: known, known, successes, games: 1, from: null, to: null };
}

test('a baseline is the latest whole matches before the plan that hold 30 attempts', () => {
  const rows = [
    ...[saves(START - 4, 99), saves(START - 3, 20, 5), saves(START - 2, 20, 15), saves(START, 99)],
    saves(START - 1, 0, 0, { mech: { V1: [0, 0, 0, 0] } }),
    saves(START - 1, 99, 0, { std: false }),
    saves(START - 1, 99, 0, { mech: null }),
  ];
  expect(baselineAt(rows, 'V1', START)).toEqual({
    ...{ attempts: 42, known: 40, successes: 20, games: 3 },
    ...{ from: START - 3, to: START - 1 },
  });
});

test('the check counts the first matches after the start, the deadline included', () => {
  const rows = [saves(DEADLINE + 1, 5), saves(DEADLINE, 9), saves(START + 1, 20), saves(START, 5)];
  expect(checkWindow(rows, 'V1', START)).toMatchObject({ known: 29, from: START + 1, to: DEADLINE });
  expect(checkWindow([...rows, saves(START + 2, 10)], 'V1', START)).toMatchObject({
    known: 30,
    to: START + 2,
  });
});

test.each([
  [10, 20, 'better', '0.12 0.51'],
  [20, 10, 'worse', '-0.51 -0.12'],
  [17, 15, 'same', '-0.27 0.14'],
])('%i of 30 before and %i of 30 since: %s', (before, since, verdict, range) => {
  const judged = verdictOf(sampleOf(30, before), sampleOf(30, since));
  expect([judged.verdict, judged.range.map(end => end.toFixed(2)).join(' ')]).toEqual([verdict, range]);
});

test.each([
  ['steady', [5, 5, 5, 5], 'better'],
  ['up and down', [10, 0, 10, 0], 'same'],
])('from 10 to 20 of 30 after %s matches', (_, before, verdict) => {
  const rows = [...before.map((successes, day) => saves(day, 10, successes)), saves(START + 5, 30, 20)];
  const plan = { mechanic: 'V1', createdAt: START, baseline: sampleOf(30, 10) } as const;
  expect(planState(rows, plan, START + 9)).toMatchObject({ kind: 'verdict', verdict });
});

test.each<
  [string, baseline: number, HistoryRow[], now: number, outcome: string | undefined, at: number | undefined]
>([
  ['runs', 30, [saves(START + 5, 29)], DEADLINE - 1, undefined, undefined],
  ['is done with its 30th attempt', 30, [saves(START + 5, 30, 30)], START + 9, 'better', START + 5],
  ['ends at the deadline', 30, [saves(START + 5, 29)], DEADLINE, 'not-enough', DEADLINE],
  ['counts without a baseline', 19, [saves(START + 5, 29)], DEADLINE - 1, undefined, undefined],
  ['has counted enough without a baseline', 19, [saves(START + 5, 30)], START + 9, 'no-baseline', START + 5],
  ['has counted for four weeks without one', 19, [], DEADLINE, 'no-baseline', DEADLINE],
])('a plan %s', (_, before, rows, now, outcome, at) => {
  const state = planState(rows, { mechanic: 'V1', createdAt: START, baseline: sampleOf(before, 9) }, now);
  expect(outcomeOf(state)).toBe(outcome);
  expect(closing(state, START)?.at).toBe(at);
});
