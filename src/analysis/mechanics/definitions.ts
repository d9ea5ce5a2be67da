// The fifteen mechanics: their names, what counts as an attempt and as a success, in the player's words.
import { BOOST_SPEED_MIN, kmh } from '../../shared/field';
import { numberText } from '../../shared/wording';
import { COACH } from '../stats/coach-rules';
import {
  AERIAL_BALL_Z,
  AERIAL_CAR_Z,
  AERIAL_REACH,
  AIR_DRIBBLE_GAP,
  AIR_DRIBBLE_MIN_SPAN,
  AIR_DRIBBLE_MIN_Z,
  AIR_DRIBBLE_NEAR,
  BOOST_WASTE_GOOD,
  BOOST_WASTE_SPEED,
  CLEAR_RELIEF,
  FAST_GOOD,
  FLIP_AWAY_DIST,
  FLIP_CONTACT,
  K3_CANCEL_NOSE,
  OUT_MARGIN,
  OUTCOME_WINDOW,
  PASSED_BEHIND,
  POWER_DODGE_WINDOW,
  POWER_SHOT_SPEED,
  SAVE_GOAL_WINDOW,
  SHADOW_GOOD,
  SHOT_HORIZON,
  SPEEDFLIP_RECOVERY,
  WAVEDASH_GAIN,
  WAVEDASH_LAND,
  WAVEDASH_MAX_Z,
  WAVEDASH_MIN_AIRTIME,
} from './mechanic-rules';

export type MechanicId =
  'S2' | 'S1' | 'V1' | 'V5' | 'V7' | 'V6' | 'P1' | 'P2' | 'X1' | 'K3' | 'G14' | 'G15' | 'G10' | 'D2' | 'D6';

export interface MechanicDef {
  id: MechanicId;
  name: string;
  group: 'Shooting' | 'Defence' | 'Air' | 'Kickoffs' | 'Ground' | 'Dribbling';
  /** Attempts are found and counted, a measure is a share of the match. */
  kind: 'attempts' | 'measure';
  /** Success means that the attempt beat a defender. */
  impact?: true;
  /** What counts as an attempt, or what is measured. */
  attempt: string;
  success: string;
  /** The word for a failed attempt, where it isn't about beating a defender. */
  failWord?: string;
  measure?: {
    label: string;
    unit: 'pct';
    higherIsBetter: boolean;
    /** A share from here on is good. */
    good: number;
  };
  /** The measure is shown and never called good or bad. */
  verdict?: false;
  /** What stands beside the main number: keys of the `values` of a `MechanicStats`. */
  extras?: MechanicExtra[];
  /** Follows the comparison with the player's other touches. */
  comparisonNote?: string;
  /** How far the detection can be trusted. */
  confidence: 'high' | 'medium' | 'low';
  confidenceNote?: string;
}

export interface MechanicExtra {
  key: string;
  label: string;
  unit: 'pct' | 'per-game' | 'per-min' | 'seconds' | 'height';
}

const IMPACT_RULE =
  'Success means it beat a defender. A defender is an opponent who, when the attempt starts, can still stop the ' +
  'play: they can get between the ball and their goal in time, or they can challenge the ball. A defender is ' +
  'beaten when, by the time the play pays off (the next touch, a goal, or ' +
  `${seconds(OUTCOME_WINDOW)} later), they are no longer challenging the ball and are either left ` +
  `${numberText(PASSED_BEHIND)} uu or more behind it (both farther up the field and farther from their goal than the ` +
  `ball) or too late (by ${seconds(OUT_MARGIN)} or more) to get between it and their goal; or they went for the ` +
  'ball and missed it (a flip at it, or a jump at it that let it past them); or you demolished them (a ' +
  "teammate's demolition does not count). Your team must then score, get a chance (a shot on target or a save it " +
  "forces) or keep the ball (your next touch or a teammate's). A goal beats every defender who could have " +
  'stopped it. When nobody was beaten, the attempt is "nobody beaten", even if it went into an open goal or you ' +
  'kept the ball; losing the ball, or nobody playing it, is "failed". Each card also shows how often your other ' +
  'touches beat a defender, for comparison.';

/** In the order of their cards. */
export const MECHANIC_DEFS: readonly MechanicDef[] = [
  {
    id: 'S2',
    name: 'Power shot',
    group: 'Shooting',
    kind: 'attempts',
    impact: true,
    attempt:
      `You flip forward (or forward-diagonal) into a free ball and hit it within ${seconds(POWER_DODGE_WINDOW)}. ` +
      'Hits out of a dribble (flicks), kickoffs and contested 50/50s are left out.',
    success:
      `${IMPACT_RULE} How hard you hit it (${kmh(POWER_SHOT_SPEED)} km/h or more is "powerful") is shown for each ` +
      'attempt but does not decide success.',
    confidence: 'high',
  },
  {
    id: 'S1',
    name: 'Shots',
    group: 'Shooting',
    kind: 'attempts',
    impact: true,
    attempt:
      'In the opponent half you hit the ball toward their goal (its flight reaches their goal line within ' +
      `${seconds(SHOT_HORIZON)}, near the goal mouth), or the game counts a shot from anywhere.`,
    success:
      `${IMPACT_RULE} Whether the flight was on target (heading into the goal within ${seconds(SHOT_HORIZON)}, the ` +
      'same window the result is judged in) is shown for each attempt but does not decide success.',
    confidence: 'high',
  },
  {
    id: 'V1',
    name: 'Save',
    group: 'Defence',
    kind: 'attempts',
    attempt:
      'You touch a ball that was flying into your own goal, or the game credits you with a save. Several touches ' +
      'in one scramble count once.',
    success: `Your team does not concede in the next ${seconds(SAVE_GOAL_WINDOW)}.`,
    failWord: 'Conceded',
    confidence: 'high',
  },
  {
    id: 'V5',
    name: 'Clear',
    group: 'Defence',
    kind: 'attempts',
    attempt:
      'You hit the ball in your defensive third and send it up the field (touches while dribbling are left out).',
    success:
      `It relieved the pressure: one second later the ball is at least ${numberText(COACH.doubleCommitClearUu)} uu ` +
      `further up the field, and the other team gets no shot in the next ${seconds(CLEAR_RELIEF)}.`,
    failWord: 'Pressure stayed',
    confidence: 'high',
  },
  {
    id: 'V7',
    name: '50/50 challenge',
    group: 'Defence',
    kind: 'attempts',
    attempt:
      'You and an opponent hit the ball within 0.3 seconds of each other (the same 50/50s as the Core page).',
    success: 'Won: your team has the ball 2 seconds later.',
    failWord: 'Lost',
    confidence: 'high',
  },
  {
    id: 'V6',
    name: 'Shadow defence',
    group: 'Defence',
    kind: 'measure',
    attempt:
      "Measured while an opponent has the ball in your half and you are your team's closest car to it.",
    success:
      `Shadowing: you stay goal-side of the ball, ${numberText(COACH.shadowMin)} to ${numberText(COACH.shadowMax)} uu from ` +
      'it, without driving up the field, while an opponent is nearer the ball.',
    measure: {
      label: 'Time shadowing as first defender',
      unit: 'pct',
      higherIsBetter: true,
      good: SHADOW_GOOD,
    },
    verdict: false,
    extras: [{ key: 'goalSideShare', label: 'Goal-side of the ball', unit: 'pct' }],
    confidence: 'medium',
    confidenceNote:
      'Possession comes from the last touch, so a loose ball counts as theirs until someone touches it. Pros and ' +
      'ranked players measured about the same.',
  },
  {
    id: 'P1',
    name: 'Aerial hit',
    group: 'Air',
    kind: 'attempts',
    impact: true,
    attempt:
      `You fly for a high ball: in the air (off the floor and walls) you get within ${numberText(AERIAL_REACH)} uu of ` +
      `it while you are ${numberText(AERIAL_CAR_Z)} uu up and the ball ${numberText(AERIAL_BALL_Z)} uu up, or you touch it ` +
      'there.',
    success: `${IMPACT_RULE} Flying past without touching it is a miss.`,
    comparisonNote: 'Aerial attempts include misses, which your other touches can never be.',
    confidence: 'high',
  },
  {
    id: 'P2',
    name: 'Air dribble',
    group: 'Air',
    kind: 'attempts',
    impact: true,
    attempt:
      `A real air dribble: in one flight (from the floor or a wall) that gets ${numberText(AIR_DRIBBLE_MIN_Z)} uu up, ` +
      `you touch the ball three times or more while in the air (or twice, ${seconds(AIR_DRIBBLE_MIN_SPAN)} or more ` +
      `apart), each at most ${seconds(AIR_DRIBBLE_GAP)} after the last. Nobody else touches the ball in between, ` +
      `and no touch is a 50/50; between the touches the ball stays within ${numberText(AIR_DRIBBLE_NEAR)} uu of your ` +
      'car, never drops to the floor, and stays under control (you are boosting, or it moves with your car).',
    success: `${IMPACT_RULE} Judged from your first touch to your last.`,
    extras: [],
    confidence: 'medium',
    confidenceNote:
      'Very soft touches barely change the ball, so they can be missed and a dribble can be split in two.',
  },
  {
    id: 'X1',
    name: 'Flip reset',
    group: 'Air',
    kind: 'attempts',
    impact: true,
    attempt:
      'Your wheels touch the ball in the air and the game gives you your flip back (its own reset counter). Resets ' +
      'from touching another car are shown beside it, not counted.',
    success:
      'What you did with it counts. If you flip before you land, the flip must reach the ball (within ' +
      `${seconds(FLIP_CONTACT)}) and that touch is judged; a flip at the ball that never touches it is "flip ` +
      `missed the ball", while a flip started ${numberText(FLIP_AWAY_DIST)} uu or more from the ball, or close to the ` +
      'floor and not right at the ball, is a recovery or landing flip ("used away from the ball", not a miss). If ' +
      "you don't flip but touch the ball again with the reset in hand, those touches are judged. A reset you never " +
      'use is "not used". Resets that come out of a 50/50 or a kickoff are accidental and not counted. Every ' +
      'counted reset is an attempt, so resets not used or used away from the ball are in the rate and in its ' +
      `comparison with your other touches. ${IMPACT_RULE} Judged from the reset on: when the touch that gives it ` +
      'already scores, that goal counts.',
    extras: [
      { key: 'carResets', label: 'Resets from another car', unit: 'per-game' },
      {
        key: 'accidentalResets',
        label: 'Resets in a 50/50 or at kickoff (not counted)',
        unit: 'per-game',
      },
    ],
    confidence: 'high',
  },
  {
    id: 'K3',
    name: 'Speed-flip kickoff',
    group: 'Kickoffs',
    kind: 'attempts',
    attempt:
      'You take the kickoff and your first flip is a diagonal one (a straight front flip or no flip is not an ' +
      'attempt).',
    success:
      'A clean speed flip: the flip is cancelled (in a 45-degree flip the nose never comes up past about ' +
      `${Math.round(45 * K3_CANCEL_NOSE)} degrees; a full diagonal flip goes much further) and you are back on your ` +
      `wheels within ${seconds(SPEEDFLIP_RECOVERY)} of it (pros: 1.00 to 1.10 s). Beside it: how high you are when ` +
      'you flip and how soon after jumping, which decide how fast you recover; pros flip about a tenth of a second ' +
      'after the jump, about 50 uu up.',
    failWord: 'Not clean',
    extras: [
      { key: 'recovery', label: 'Wheels down after the flip (cancelled flips)', unit: 'seconds' },
      { key: 'flipDelay', label: 'Jump to flip', unit: 'seconds' },
      { key: 'flipHeight', label: 'Height at the flip', unit: 'height' },
      { key: 'cornerArrival', label: 'Go to ball from a corner', unit: 'seconds' },
    ],
    confidence: 'medium',
    confidenceNote:
      "The cancel is read from the car's nose angle and the recovery from when the wheels touch down, about 14 " +
      'times a second, not from your inputs; the jump to flip is read from your jump and flip presses.',
  },
  {
    id: 'G14',
    name: 'Boost management',
    group: 'Ground',
    kind: 'measure',
    attempt: 'Measured over all your boost use in live play.',
    success:
      `Boost held while already at top speed (${numberText(BOOST_WASTE_SPEED)} uu/s or more) is wasted: it cannot make ` +
      'you faster. Short taps (feathering) are shown beside it.',
    measure: {
      label: 'Boost wasted at top speed',
      unit: 'pct',
      higherIsBetter: false,
      good: BOOST_WASTE_GOOD,
    },
    extras: [
      { key: 'tapShare', label: 'Boost presses that were short taps', unit: 'pct' },
      { key: 'tapsPerMin', label: 'Taps per minute', unit: 'per-min' },
    ],
    confidence: 'low',
    confidenceNote:
      'Pros measured higher than ranked players here (they keep boosting at top speed), so read it as a habit, not ' +
      'a skill level.',
  },
  {
    id: 'G15',
    name: 'Speed and momentum',
    group: 'Ground',
    kind: 'measure',
    attempt: 'Measured over your time on your wheels in live play.',
    success:
      `Keeping speed: driving at ${numberText(BOOST_SPEED_MIN)} uu/s (the top speed without boost) or faster. Beside it: ` +
      'how much of that you kept without boosting, and how often you braked hard with nothing near you.',
    measure: { label: 'Ground time at speed', unit: 'pct', higherIsBetter: true, good: FAST_GOOD },
    extras: [
      { key: 'fastNoBoostShare', label: 'At speed without boosting', unit: 'pct' },
      { key: 'slowdownsPerMin', label: 'Hard slowdowns per minute', unit: 'per-min' },
    ],
    confidence: 'medium',
    confidenceNote: 'Throttle and brake inputs are not read yet, so it comes from the speed trace alone.',
  },
  {
    id: 'G10',
    name: 'Wavedash',
    group: 'Ground',
    kind: 'attempts',
    attempt:
      `You flip while falling back to the floor: after at least ${seconds(WAVEDASH_MIN_AIRTIME)} in the air, ` +
      `upright and within ${numberText(WAVEDASH_MAX_Z)} uu of the floor, away from the ball and other cars.`,
    success:
      `You are back on your wheels within ${seconds(WAVEDASH_LAND)} without flipping over, and the dash pushes you ` +
      `by ${numberText(WAVEDASH_GAIN)} uu/s (about ${kmh(WAVEDASH_GAIN)} km/h) or more.`,
    failWord: 'No dash',
    confidence: 'medium',
    confidenceNote:
      'Car positions update about 14 times a second, so a very low flip and a wavedash can look alike; once tried ' +
      'low enough, nearly every attempt passes.',
  },
  {
    id: 'D2',
    name: 'Ground dribble',
    group: 'Dribbling',
    kind: 'attempts',
    impact: true,
    attempt: 'You carry the ball on your car on the floor for at least half a second.',
    success: `${IMPACT_RULE} Judged from the start of the carry to its end.`,
    confidence: 'high',
  },
  {
    id: 'D6',
    name: 'Front flick',
    group: 'Dribbling',
    kind: 'attempts',
    impact: true,
    attempt: 'You end a dribble with a straight front flip.',
    success:
      `${IMPACT_RULE} Judged from the start of the dribble to the flick; whether the flip actually flicked the ball ` +
      'is shown for each attempt.',
    confidence: 'medium',
    confidenceNote:
      'Front flicks out of a dribble are rare (a few in 35 pro games), so a rate needs many games.',
  },
];

export const MECHANIC_IDS: readonly MechanicId[] = MECHANIC_DEFS.map(({ id }) => id);

const BY_ID = new Map<string, MechanicDef>(MECHANIC_DEFS.map(def => [def.id, def]));

export function mechanicDef(id: string): MechanicDef | undefined {
  return BY_ID.get(id);
}

function seconds(value: number): string {
  return `${value} ${value === 1 ? 'second' : 'seconds'}`;
}
