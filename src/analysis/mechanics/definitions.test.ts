import { expect, test } from 'vitest';
import { failureModeOf, type MechanicId } from './definitions';
import type { FailureMode } from './failures';
import type { Details } from './mechanic';

test.each<[MechanicId, Details, FailureMode]>([
  ['V7', { outcome: 'nobody' }, 'loose-50'],
  ['V7', { outcome: 'lost' }, 'lost-50'],
  ['K3', { cancelled: false }, 'not-cancelled'],
  ['K3', { cancelled: true }, 'slow-recovery'],
  ['G10', { stayed: false }, 'flipped-over'],
  ['X1', { result: 'no-touch', payoff: 'missed' }, 'flip-missed'],
  ['P1', { result: 'failed', payoff: 'missed' }, 'missed-ball'],
  ['P1', { result: 'failed', payoff: 'none' }, 'nobody-played'],
  ['P1', { result: 'failed', payoff: 'own-goal' }, 'conceded'],
  ['S2', { result: 'failed', payoff: 'none', aimed: true }, 'shot-missed'],
  ['S2', { result: 'failed', payoff: 'none', aimed: false }, 'nobody-played'],
])('%s with %o: %s', (id, details, mode) => {
  expect(failureModeOf({ id, success: false, details })).toBe(mode);
  expect(failureModeOf({ id, success: null, details })).toBeNull();
});
