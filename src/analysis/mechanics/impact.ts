// Beating a defender, which most mechanics with the ball are about: the rule for the player, and the words for each
// attempt.
import { counted, numberText } from '../../shared/wording';
import type { FailureMode } from './failures';
import { type Outcome, PASSED_BEHIND } from './outcome';
import { OUTCOME_WINDOW, type Payoff } from './payoff';
import { OUT_MARGIN } from './race';

export const IMPACT_RULE =
  'Success means it beat a defender. A defender is an opponent who, when the attempt starts, can still stop the ' +
  'play: they can get between the ball and their goal in time, or they can challenge the ball. A defender is ' +
  'beaten when, by the time the play pays off (the next touch, a goal, or ' +
  `${counted(OUTCOME_WINDOW, 'second')} later), they are no longer challenging the ball and are either left ` +
  `${numberText(PASSED_BEHIND)} uu or more behind it (both farther up the field and farther from their goal than the ` +
  `ball) or too late (by ${counted(OUT_MARGIN, 'second')} or more) to get between it and their goal; or they went for the ` +
  'ball and missed it (a flip at it, or a jump at it that let it past them); or you demolished them (a ' +
  "teammate's demolition does not count). Your team must then score, get a chance (a shot on target or a save it " +
  "forces) or keep the ball (your next touch or a teammate's). A goal beats every defender who could have " +
  'stopped it. When nobody was beaten, the attempt is "nobody beaten", even if it went into an open goal or you ' +
  'kept the ball; losing the ball, or nobody playing it, is "failed". Each card also shows how often your other ' +
  'touches beat a defender, for comparison.';

/** All that `impactFault` can answer. */
export const IMPACT_FAILURES: readonly FailureMode[] = [
  'missed-ball',
  'nobody-beaten',
  'lost-ball',
  'nobody-played',
  'conceded',
];
/** The same for shots. */
export const SHOT_FAILURES: readonly FailureMode[] = [...IMPACT_FAILURES, 'shot-missed'];

const FAULT_OF_PAYOFF: { [Way in Payoff]?: FailureMode } = {
  missed: 'missed-ball',
  lost: 'lost-ball',
  'own-goal': 'conceded',
};

const PAYOFF_WORDS: Record<Payoff, string> = {
  goal: 'goal',
  'forced-save': 'forced a save',
  'open-net-shot': 'shot at an open net',
  shot: 'shot on target',
  pass: 'passed to a teammate',
  kept: 'kept the ball',
  lost: 'lost the ball',
  none: 'nobody played it',
  'own-goal': 'the ball went into your own goal',
  missed: 'missed the ball',
};
/** An opponent got to the ball after all. */
const STOPPED: readonly Payoff[] = ['forced-save', 'shot'];

export function impactFault({ payoff, result }: Outcome, isShot = false): FailureMode {
  if (result === 'no-impact') return 'nobody-beaten';
  return FAULT_OF_PAYOFF[payoff] ?? (isShot ? 'shot-missed' : 'nobody-played');
}

/** Whom the attempt beat, and how play went on. */
export function tellOutcome({ beaten, defenders, payoff, result }: Outcome, isShot = false): string {
  const isMissedShot = isShot && payoff === 'none';
  const ending = isMissedShot ? 'the shot missed and nobody followed up' : PAYOFF_WORDS[payoff];
  const beatenOf = `${beaten} of ${counted(defenders, 'defender')}`;
  if (result === 'impact') return `beat ${beatenOf}, ${ending}`;
  if (result !== 'no-impact') return beaten > 0 ? `got past ${beatenOf}, but ${ending}` : ending;
  if (defenders > 0) return `nobody beaten (${defenders} still in the play), ${ending}`;
  return STOPPED.includes(payoff) ? ending : `no defender could stop it, ${ending}`;
}
