import { describe, expect, it } from 'vitest';
import type { PlayerMatchStats } from './match-stats';
import { formatStat, statDef } from './stat-definitions';

/** A player's record of which only some groups matter. */
function player(parts: object): PlayerMatchStats {
  return {
    timePlayed: 300,
    core: {},
    boost: {},
    movement: {},
    positioning: {},
    ...parts,
  } as PlayerMatchStats;
}

describe('statistics', () => {
  it('are refused when a field of the record is none of them', () => {
    expect(() => statDef('core.mvp')).toThrow('unknown stat "core.mvp"');
  });

  it.each([
    ['boost.bpm', 'per-min', 'amount', 'boost/min'],
    ['boost.smallPadsPerMin', 'per-min', 'count', 'pads/min'],
  ])('%s counts in its own unit', (key, unit, quantity, unitLabel) => {
    expect(statDef(key)).toMatchObject({ unit, quantity, unitLabel });
  });

  it.each([
    ['core.goals', { core: { goals: 2 } }, 2],
    ['core.shootingPct', { core: { shots: 0, shootingPct: 0 } }, undefined],
    ['boost.smallPadsPerMin', { timePlayed: 30, boost: { countCollectedSmall: 2 } }, undefined],
    ['boost.smallPadsPerMin', { timePlayed: 40, boost: { countCollectedSmall: 2 } }, 3],
    ['coach.kickoffWinRate', { coach: { kickoffsTaken: 4, kickoffsWonAsTaker: 1 } }, 0.25],
    ['coach.kickoffWinRate', { coach: { kickoffsTaken: 0, kickoffsWonAsTaker: 0 } }, undefined],
    ['coach.kickoffWinRate', {}, undefined],
    ['coach.pctBallcam', {}, undefined],
    [
      'positioning.behindBallSecondHalfDrop',
      { positioning: { pctBehindBallFirstHalf: 0.5, pctBehindBallSecondHalf: 0.75 } },
      -0.25,
    ],
    ['positioning.behindBallSecondHalfDrop', { positioning: { pctBehindBallFirstHalf: 0.5 } }, undefined],
  ])('%s of %j is %s', (key, parts, value) => expect(statDef(key).get(player(parts))).toBe(value));
});

describe('formatStat', () => {
  it.each([
    ['pct', 0.125, '13%'],
    ['pct', -0.04, '-4%'],
    ['seconds', 59.5, '60s'],
    ['uu', 1234.5, '1235 uu'],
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
