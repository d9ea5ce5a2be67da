import { describe, expect, it } from 'vitest';
import { formatStat } from './stat-units';

describe('formatStat', () => {
  it.each([
    ['pct', 0.125, '13%'],
    ['pct', -0.04, '-4%'],
    ['pct', -0.004, '0%'],
    ['seconds', 59.5, '60s'],
    ['uu', 1234.5, '1,235 uu'],
    ['uu/s', -2.5, '-2 uu/s'],
    ['boost', -2.5, '-3'],
    ['per-min', 12.34, '12.3/min'],
    ['ratio', 2, '2.00'],
    ['count', 4, '4'],
    ['count', 2.345, '2.35'],
    ['pct', undefined, 'n/a'],
    ['count', null, 'n/a'],
    ['uu', Number.NaN, 'n/a'],
  ] as const)('writes %s %s as %s', (unit, value, text) => expect(formatStat(unit, value)).toBe(text));
});
