import { expect, test } from 'vitest';
import { columnOf } from '../../analysis/reports/tabs/tab-columns';
import type { FieldKey } from '../../analysis/stats/stat-fields';
import { formatTabValue } from './stat-columns';

test.each<[FieldKey, value: number | null, inMatch: string, overGames: string]>([
  ['core.mvp', 1, '★', '100%'],
  ['core.mvp', 0, '', '0%'],
  ['core.goals', 12, '12', '12.0'],
  ['core.goals', 2.5, '2.5', '2.50'],
  ['core.shootingPct', 0.3456, '35%', '34.6%'],
  ['boost.avgBoost', 44.24, '44', '44.2'],
  ['boost.bpm', 371.5, '372', '372'],
  ['boost.timeZeroBoost', 9.96, '10.0', '10.0'],
  ['boost.timeZeroBoost', 61.4, '61', '61'],
  ['movement.totalDistance', 123_456, '1.2', '1.2'],
  ['core.saves', null, '-', '-'],
])('%s of %s reads "%s" in a match, "%s" over many', (key, value, inMatch, overGames) => {
  const column = columnOf(key);
  expect([false, true].map(ofManyGames => formatTabValue(column, value, ofManyGames))).toEqual([
    inMatch,
    overGames,
  ]);
});
