// How attempts go wrong, and the words for it. Saved plans and the drill catalog name these modes.

interface FailureWords {
  /** As the result of an attempt. */
  result: string;
  /** After "the attempts that did not work". */
  listed: string;
}

export const FAILURES = {
  'missed-ball': { result: 'Missed', listed: 'missed the ball' },
  'nobody-beaten': { result: 'Nobody beaten', listed: 'nobody beaten' },
  'lost-ball': { result: 'Lost the ball', listed: 'lost the ball' },
  'shot-missed': { result: 'Shot missed', listed: 'the shot missed' },
  'nobody-played': { result: 'Nobody played it', listed: 'nobody played it' },
  'flip-missed': { result: 'Flip missed', listed: 'flip missed the ball' },
  'not-used': { result: 'Not used', listed: 'reset not used' },
  'used-away': { result: 'Used away', listed: 'flip used away from the ball' },
  conceded: { result: 'Conceded', listed: 'conceded' },
  'pressure-stayed': { result: 'Pressure stayed', listed: 'pressure stayed' },
  'lost-50': { result: 'Lost', listed: 'lost the 50/50' },
  'loose-50': { result: 'Not won', listed: 'nobody had the ball after' },
  'not-cancelled': { result: 'Not cancelled', listed: 'flip not cancelled' },
  'slow-recovery': { result: 'Slow recovery', listed: 'slow recovery' },
  'flipped-over': { result: 'No dash', listed: 'flipped over' },
  'no-dash': { result: 'No dash', listed: 'no dash' },
} satisfies Record<string, FailureWords>;

export type FailureMode = keyof typeof FAILURES;
