import { describe, expect, it } from 'vitest';
import type { PlayerMatchStats } from './match-stats';
import { statDef } from './stat-definitions';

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
