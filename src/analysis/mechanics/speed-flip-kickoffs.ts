// Speed-flip kickoffs: the taker's first flip is a diagonal one, and how clean it was.
import { mean } from '../../shared/numbers';
import { counted } from '../../shared/wording';
import { groundDistance } from '../timeline/body-math';
import { kickoffs } from '../timeline/kickoffs';
import { frameAt } from '../timeline/match-time';
import type { DodgeEvent, MatchTimeline, Team } from '../timeline/timeline';
import { type Attempt, mechanic } from './mechanic';

/** Degrees to either side that a diagonal flip leads. */
const MIN_ANGLE = 10;
const MAX_ANGLE = 80;
/**
 * How high the nose may come after a flip that is cancelled, as a part of what lies between the flip's direction
 * and a flip to the side: the more it leads forward, the higher the nose of the whole flip comes.
 */
const CANCEL_NOSE = 0.43;
/** Seconds from the flip to being back on the wheels. */
const RECOVERY = 1.15;
/** Seconds after a flip in which the nose shows whether it was cancelled. */
const NOSE_FROM = 0.15;
const NOSE_UNTIL = 0.75;
/** Seconds after a flip in which the landing is looked for. */
const LANDING_WINDOW = 2;
/** uu: a car above this is off the ground, and down again at the lower height. */
const AIRBORNE_Z = 40;
const LANDED_Z = 25;
/** Seconds from the jump to the flip. */
const JUMP_WINDOW = 1;
/** Seconds after which a kickoff's result shows. */
const RESULT_DELAY = 3;
/** uu from the ball: a nearer spawn is a corner, and a nearer one beside the goal. */
const CORNER_DISTANCE = 3550;
const BACK_SIDE_DISTANCE = 4200;

type SpeedFlip = {
  /** Degrees. */
  angle: number;
  cancelled: boolean;
  maxPitch: number;
  /** Seconds after the flip, null when the wheels weren't seen to come down. */
  landedAfter: number | null;
  flipHeight: number;
  flipDelay: number | null;
  dodges: number;
  goToTouch: number;
  kickoffResult: 'won' | 'lost' | 'neutral';
  spawn: 'corner' | 'back-side' | 'back-centre';
};

export const speedFlip = mechanic({
  id: 'K3',
  name: 'Speed-flip kickoff',
  group: 'Kickoffs',
  attempt:
    'You take the kickoff and your first flip is a diagonal one (a straight front flip or no flip is not an ' +
    'attempt).',
  success:
    'A clean speed flip: the flip is cancelled (in a 45-degree flip the nose never comes up past about ' +
    `${Math.round(45 * CANCEL_NOSE)} degrees; a full diagonal flip goes much further) and you are back on your ` +
    `wheels within ${counted(RECOVERY, 'second')} of it (pros: 1.00 to 1.10 s). Beside it: how high you are when ` +
    'you flip and how soon after jumping, which decide how fast you recover; pros flip about a tenth of a second ' +
    'after the jump, about 50 uu up.',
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
  detect,
  values: (_timeline, _player, flips) => averages(flips),
  failureModes: ['not-cancelled', 'slow-recovery'],
  fault: ({ cancelled }) => (cancelled ? 'slow-recovery' : 'not-cancelled'),
  tell: ({ cancelled, flipDelay, landedAfter }) => [
    [
      cancelled ? 'cancelled' : 'not cancelled',
      landedAfter === null ? 'landing not seen' : `wheels down ${landedAfter.toFixed(2)} s after the flip`,
      ...(flipDelay === null ? [] : [`flipped ${flipDelay.toFixed(2)} s after the jump`]),
    ].join(', '),
  ],
});

/** What the player's speed flips have in common. */
function averages(flips: readonly SpeedFlip[]) {
  const meanOf = (values: (number | null)[]) => mean(values.filter(value => value !== null));
  return {
    recovery: meanOf(flips.map(({ cancelled, landedAfter }) => (cancelled ? landedAfter : null))),
    flipHeight: meanOf(flips.map(({ flipHeight }) => flipHeight)),
    flipDelay: meanOf(flips.map(({ flipDelay }) => flipDelay)),
    cornerArrival: meanOf(flips.map(({ goToTouch, spawn }) => (spawn === 'corner' ? goToTouch : null))),
  };
}

function detect(timeline: MatchTimeline): Attempt<SpeedFlip>[] {
  const { time, kickoff, players, ball, dodges } = timeline;
  return kickoffs(timeline).flatMap(({ go, touch, takers }) =>
    takers.flatMap((player): Attempt<SpeedFlip>[] => {
      const flips = dodges.filter(
        dodge => dodge.player === player && dodge.frame >= go && dodge.frame <= touch,
      );
      const [flip] = flips;
      // Once nobody has gone for the ball for some seconds, play goes on without a kickoff.
      if (!flip?.torque?.angle || !kickoff[flip.frame]) return [];
      const { frame } = flip;
      const { angle, stale } = flip.torque;
      if (Math.abs(angle) < MIN_ANGLE || Math.abs(angle) > MAX_ANGLE) return [];
      const car = players[player];
      const maxPitch = highestNose(timeline, flip);
      const cancelled = (maxPitch * 180) / Math.PI < CANCEL_NOSE * (90 - Math.abs(angle));
      const landedAfter = landingTime(timeline, flip);
      const jump = car.inputs.jump.findLast(
        press =>
          press.rise && press.frame >= go && press.frame < frame && time[frame] - press.time <= JUMP_WINDOW,
      );
      return [
        {
          player,
          frame,
          from: go,
          to: touch,
          success: cancelled && (landedAfter === null ? null : landedAfter <= RECOVERY),
          confidence: stale ? 0.75 : 0.85,
          details: {
            angle,
            cancelled,
            maxPitch,
            landedAfter,
            flipHeight: car.z[frame],
            flipDelay: jump ? time[frame] - jump.time : null,
            dodges: flips.length,
            goToTouch: time[touch] - time[go],
            kickoffResult: resultOf(timeline, car.team, touch),
            spawn: spawnAt(groundDistance(car, ball, go)),
          },
        },
      ];
    }),
  );
}

/** Radians that the nose comes up after a flip. A whole diagonal flip throws it up, a cancelled one doesn't. */
function highestNose(
  { time, players, frameCount }: MatchTimeline,
  { player, frame: flip }: DodgeEvent,
): number {
  const { present, pitch } = players[player];
  let highest = Number.NEGATIVE_INFINITY;
  for (let frame = flip; frame < frameCount && time[frame] - time[flip] <= NOSE_UNTIL; frame++) {
    if (time[frame] - time[flip] >= NOSE_FROM && present[frame]) highest = Math.max(highest, pitch[frame]);
  }
  return highest;
}

/** Seconds from a flip until the wheels are down, null when they aren't seen to come down. */
function landingTime({ time, players, frameCount }: MatchTimeline, { player, frame: flip }: DodgeEvent) {
  const { z } = players[player];
  let isUp = false;
  for (let frame = flip; frame < frameCount && time[frame] - time[flip] <= LANDING_WINDOW; frame++) {
    if (z[frame] > AIRBORNE_Z) isUp = true;
    else if (isUp && z[frame] <= LANDED_Z) return time[frame] - time[flip];
  }
  return null;
}

function resultOf(timeline: MatchTimeline, team: Team, touch: number): SpeedFlip['kickoffResult'] {
  const hitTeam = timeline.ballHitTeam[frameAt(timeline, timeline.time[touch] + RESULT_DELAY, touch)];
  if (hitTeam === -1) return 'neutral';
  return hitTeam === team ? 'won' : 'lost';
}

function spawnAt(distance: number): SpeedFlip['spawn'] {
  if (distance < CORNER_DISTANCE) return 'corner';
  return distance < BACK_SIDE_DISTANCE ? 'back-side' : 'back-centre';
}
