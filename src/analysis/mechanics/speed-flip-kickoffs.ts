// Speed-flip kickoffs: the taker's first flip is a diagonal one, and how clean it was.
import { groundDistance } from '../timeline/body-math';
import { kickoffs } from '../timeline/kickoffs';
import { frameAt } from '../timeline/match-time';
import type { DodgeEvent, MatchTimeline, Team } from '../timeline/timeline';
import type { Attempt } from './attempt';
import { K3_CANCEL_NOSE, SPEEDFLIP_RECOVERY } from './mechanic-rules';

/** Degrees to either side that a diagonal flip leads. */
const MIN_ANGLE = 10;
const MAX_ANGLE = 80;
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

export function detectSpeedFlipKickoffs(timeline: MatchTimeline): Attempt[] {
  const { time, kickoff, players, ball, dodges } = timeline;
  return kickoffs(timeline).flatMap(({ go, touch, takers }) =>
    takers.flatMap((player): Attempt[] => {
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
      const cancelled = (maxPitch * 180) / Math.PI < K3_CANCEL_NOSE * (90 - Math.abs(angle));
      const landedAfter = landingTime(timeline, flip);
      const jump = car.inputs.jump.findLast(
        press =>
          press.rise && press.frame >= go && press.frame < frame && time[frame] - press.time <= JUMP_WINDOW,
      );
      return [
        {
          id: 'K3',
          player,
          frame,
          from: go,
          to: touch,
          success: cancelled && (landedAfter === null ? null : landedAfter <= SPEEDFLIP_RECOVERY),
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

function resultOf(timeline: MatchTimeline, team: Team, touch: number): string {
  const hitTeam = timeline.ballHitTeam[frameAt(timeline, timeline.time[touch] + RESULT_DELAY, touch)];
  if (hitTeam === -1) return 'neutral';
  return hitTeam === team ? 'won' : 'lost';
}

function spawnAt(distance: number): string {
  if (distance < CORNER_DISTANCE) return 'corner';
  return distance < BACK_SIDE_DISTANCE ? 'back-side' : 'back-centre';
}
