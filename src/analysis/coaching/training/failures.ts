// How attempts at a mechanic go wrong. Saved plans and the drill catalog name these modes.
import type { MechanicId } from '../../mechanics/definitions';
import type { MechanicEvent } from '../../mechanics/mechanics-report';

/** Every mode with the words that the player reads. */
export const FAILURE_WORDS = {
  'missed-ball': 'missed the ball',
  'nobody-beaten': 'nobody beaten',
  'lost-ball': 'lost the ball',
  'shot-missed': 'the shot missed',
  'nobody-played': 'nobody played it',
  'flip-missed': 'flip missed the ball',
  'not-used': 'reset not used',
  'used-away': 'flip used away from the ball',
  conceded: 'conceded',
  'pressure-stayed': 'pressure stayed',
  'lost-50': 'lost the 50/50',
  'loose-50': 'nobody had the ball after',
  'not-cancelled': 'flip not cancelled',
  'slow-recovery': 'slow recovery',
  'flipped-over': 'flipped over',
  'no-dash': 'no dash',
};

export type FailureMode = keyof typeof FAILURE_WORDS;

const SHOT_MODES: readonly FailureMode[] = ['missed-ball', 'nobody-beaten', 'lost-ball', 'shot-missed'];
const IMPACT_MODES: readonly FailureMode[] = ['missed-ball', 'nobody-beaten', 'lost-ball', 'nobody-played'];

/** The modes that each mechanic can have. */
export const FAILURE_MODES: Record<MechanicId, readonly FailureMode[]> = {
  S2: SHOT_MODES,
  S1: SHOT_MODES,
  V1: ['conceded'],
  V5: ['pressure-stayed'],
  V7: ['lost-50', 'loose-50'],
  V6: [],
  P1: IMPACT_MODES,
  P2: IMPACT_MODES,
  X1: [...IMPACT_MODES, 'flip-missed', 'not-used', 'used-away'],
  K3: ['not-cancelled', 'slow-recovery'],
  G14: [],
  G15: [],
  G10: ['flipped-over', 'no-dash'],
  D2: IMPACT_MODES,
  D6: IMPACT_MODES,
};

/** The results that say by themselves what went wrong. */
const MODE_OF_RESULT = new Map<unknown, FailureMode>([
  ['no-impact', 'nobody-beaten'],
  ['no-touch', 'flip-missed'],
  ['not-used', 'not-used'],
  ['used-away', 'used-away'],
]);

/** Null for an attempt that worked, or whose end the replay doesn't show. */
export function failureModeOf({
  id,
  success,
  details,
}: Pick<MechanicEvent, 'id' | 'success' | 'details'>): FailureMode | null {
  if (success !== false) return null;
  switch (id) {
    case 'V1':
      return 'conceded';
    case 'V5':
      return 'pressure-stayed';
    case 'V7':
      return details.outcome === 'nobody' ? 'loose-50' : 'lost-50';
    case 'K3':
      return details.cancelled === false ? 'not-cancelled' : 'slow-recovery';
    case 'G10':
      return details.stayed === false ? 'flipped-over' : 'no-dash';
  }
  const told = MODE_OF_RESULT.get(details.result);
  if (told) return told;
  if (details.payoff === 'missed') return 'missed-ball';
  if (details.payoff === 'lost') return 'lost-ball';
  return id === 'S1' || id === 'S2' ? 'shot-missed' : 'nobody-played';
}
