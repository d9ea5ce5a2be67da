// How soon a car on the floor gets near a point of the floor, by whichever way a perfect driver would take.
import { MAX_CAR_SPEED } from '../../shared/field';
import {
  BALL_CONTACT,
  BRAKE_ACCEL,
  CAR_REST_Z,
  FLIP_AIR,
  FLIP_JUMP_DELAY,
  THROTTLE_MAX_SPEED,
} from './car-physics';
import { forwardImpulse } from './dodge-impulse';
import { drive, type Run } from './driving-speed';

/** How sharply a car turns at a speed: 1 by the radius of its circle. */
const CURVATURES: readonly (readonly [speed: number, curvature: number])[] = [
  [0, 0.0069],
  [500, 0.00398],
  [1000, 0.00235],
  [1500, 0.001375],
  [1750, 0.0011],
  [2300, 0.00088],
];
/** uu/s: a car turns while it rolls along, or at a speed within these bounds. */
const TIGHT_TURN_SPEED = 250;
const TURN_SPEED_MIN = 500;
const TURN_SPEED_MAX = 1234;
const TIGHT_RADIUS = turnRadius(TIGHT_TURN_SPEED);
/** The cosine of an angle at which a car needn't turn. */
const STRAIGHT_AHEAD = 0.999;
const HALF_FLIP = FLIP_JUMP_DELAY + FLIP_AIR;
const HALVINGS = 40;

/** The car whose way is being measured, and how it sets off. */
const run: Run = { t: 0, v: 0, boost: 0 };
const start: Run = { t: 0, v: 0, boost: 0 };

/** A car that stands or drives on the floor. */
export interface FloorCar {
  x: number;
  y: number;
  /** Unit vector of the way that the nose points. */
  headingX: number;
  headingY: number;
  /** Along the heading, below 0 when the car rolls backwards. */
  v: number;
  boost: number;
  /** Its wheels take hold only now, whichever way it has turned in the air. */
  isLanding: boolean;
  /** It may flip half round to a point behind it. */
  canFlip: boolean;
}

/** Until the car is within `reach` of a point of the floor; `limit` when it can't be there sooner. */
export function driveTime(
  car: Readonly<FloorCar>,
  x: number,
  y: number,
  reach: number,
  limit = Number.POSITIVE_INFINITY,
): number {
  const { boost, canFlip, headingX, headingY, isLanding, v } = car;
  const wayX = x - car.x;
  const wayY = y - car.y;
  const ahead = wayX * headingX + wayY * headingY;
  const aside = Math.abs(wayY * headingX - wayX * headingY);
  const straight = isLanding ? straightTime(v, boost, ahead, aside, reach, limit) : limit;
  const driving = eitherEndFirst(v, boost, ahead, aside, reach, straight);
  if (!canFlip || ahead >= 0 || driving <= HALF_FLIP) return driving;
  const flipped = v + forwardImpulse(v, -1);
  const landed = v * FLIP_JUMP_DELAY + flipped * FLIP_AIR;
  const left = driving - HALF_FLIP;
  return HALF_FLIP + eitherEndFirst(-flipped, boost, landed - ahead, aside, reach, left);
}

/** How near a car on the floor must get to a ball at this height to touch it; NaN when it can't. */
export function floorReach(z: number): number {
  const above = Math.max(0, z - CAR_REST_Z);
  return Math.sqrt(BALL_CONTACT * BALL_CONTACT - above * above);
}

// From here on the point is seen from the car: so far ahead, below 0 when it lies behind, and so far aside. `best`
// is the quickest way found so far: a slower one is given up as soon as that is clear.

function eitherEndFirst(
  v: number,
  boost: number,
  ahead: number,
  aside: number,
  reach: number,
  best: number,
): number {
  if (ahead * ahead + aside * aside <= reach * reach) return 0;
  const forwards = noseFirst(v, boost, ahead, aside, reach, best);
  // Boost pushes only forwards.
  const quickest = noseFirst(-v, 0, -ahead, aside, reach, forwards);
  return isInTightCircle(v, ahead, aside, reach)
    ? Math.min(quickest, shuntTime(v, boost, ahead, aside, reach))
    : quickest;
}

/** Straight to the point, with what there is of its speed that way. */
function straightTime(
  v: number,
  boost: number,
  ahead: number,
  aside: number,
  reach: number,
  best: number,
): number {
  const distance = Math.sqrt(ahead * ahead + aside * aside);
  setOff((v * ahead) / distance, boost);
  drive(run, distance - reach);
  return Math.min(best, run.t);
}

function turnRadius(speed: number): number {
  const v = Math.min(Math.abs(speed), MAX_CAR_SPEED);
  let row = 1;
  while (CURVATURES[row][0] < v) row++;
  const [from, low] = CURVATURES[row - 1];
  const [to, high] = CURVATURES[row];
  return 1 / (low + ((v - from) / (to - from)) * (high - low));
}

function noseFirst(
  v: number,
  boost: number,
  ahead: number,
  aside: number,
  reach: number,
  best: number,
): number {
  const distance = Math.sqrt(ahead * ahead + aside * aside);
  const topSpeed = Math.max(Math.abs(v), boost > 0 ? MAX_CAR_SPEED : THROTTLE_MAX_SPEED);
  if ((distance - reach) / topSpeed >= best) return best;
  let quickest = best;
  if (ahead > STRAIGHT_AHEAD * distance) {
    setOff(v, boost);
    drive(run, distance - reach);
    quickest = Math.min(quickest, run.t);
  }
  const isReversing = v < 0;
  const toPoint = isReversing ? ahead + brakingWay(v) : ahead;
  start.t = isReversing ? -v / BRAKE_ACCEL : 0;
  start.v = isReversing ? 0 : v;
  start.boost = boost;
  const speed = Math.max(TURN_SPEED_MIN, start.v);
  quickest = turnTime(speed, toPoint, aside, reach, quickest);
  if (speed > TURN_SPEED_MAX) quickest = turnTime(TURN_SPEED_MAX, toPoint, aside, reach, quickest);
  return turnTime(TIGHT_TURN_SPEED, toPoint, aside, reach, quickest);
}

function brakingWay(v: number): number {
  return (v * v) / (2 * BRAKE_ACCEL);
}

/** From `start`, turning at a speed for which a faster car brakes first. */
function turnTime(speed: number, ahead: number, aside: number, reach: number, best: number): number {
  const toPoint = start.v > speed ? ahead - brakingWay(start.v) + brakingWay(speed) : ahead;
  const radius = turnRadius(speed);
  const towards = curveTime(speed, radius, toPoint, aside, reach, best);
  // Round the other way.
  return curveTime(speed, radius, toPoint, -aside, reach, towards);
}

/** Turns towards `left`, and drives straight on as soon as the car points the right way. */
function curveTime(
  speed: number,
  radius: number,
  ahead: number,
  left: number,
  reach: number,
  best: number,
): number {
  // Seen from the circle's centre.
  const beside = left - radius;
  const away = Math.sqrt(ahead * ahead + beside * beside);
  const toPoint = Math.atan2(beside, ahead) + Math.PI / 2;
  let quickest = best;
  const near = (away * away + radius * radius - reach * reach) / (2 * away * radius);
  if (reach > 0 && near < 1) {
    const turn = Math.max(0, wrapAngle(toPoint) - Math.acos(Math.max(-1, near)));
    quickest = pathTime(speed, radius * turn, 0, quickest);
  }
  const line = Math.sqrt(away * away - radius * radius);
  if (away >= radius && line >= reach) {
    const turn = wrapAngle(toPoint - Math.acos(radius / away));
    quickest = pathTime(speed, radius * turn, line - reach, quickest);
  }
  return quickest;
}

function pathTime(speed: number, curve: number, line: number, best: number): number {
  run.t = start.t + Math.max(0, start.v - speed) / BRAKE_ACCEL;
  if (run.t + curve / speed + line / MAX_CAR_SPEED >= best) return best;
  run.v = Math.min(start.v, speed);
  run.boost = start.boost;
  drive(run, curve, speed);
  drive(run, line);
  return Math.min(best, run.t);
}

function wrapAngle(angle: number): number {
  return angle < 0 ? angle + 2 * Math.PI : angle;
}

/** Whether even the tightest turn leads around the point. */
function isInTightCircle(v: number, ahead: number, aside: number, reach: number): boolean {
  let toPoint = ahead;
  if (v > TIGHT_TURN_SPEED) toPoint += brakingWay(TIGHT_TURN_SPEED) - brakingWay(v);
  if (v < 0) toPoint += brakingWay(v);
  const room = TIGHT_RADIUS - reach;
  return room > 0 && toPoint * toPoint + (aside - TIGHT_RADIUS) ** 2 < room * room;
}

/** Stops, drives on or backs up a little, and turns from there. */
function shuntTime(v: number, boost: number, ahead: number, aside: number, reach: number): number {
  const room = TIGHT_RADIUS - reach;
  const beside = aside - TIGHT_RADIUS;
  const fromStop = ahead - Math.sign(v) * brakingWay(v);
  // A turn that begins so far before or behind the point just touches its reach.
  const off = Math.sqrt(room * room - beside * beside);
  if (Number.isNaN(off)) return Number.POSITIVE_INFINITY;
  return (
    Math.abs(v) / BRAKE_ACCEL +
    Math.min(turnFrom(fromStop + off, -off, beside, boost), turnFrom(fromStop - off, off, beside, boost))
  );
}

/** From a stop. `ahead` and `beside` say where the point is from the circle's centre. */
function turnFrom(shunt: number, ahead: number, beside: number, boost: number): number {
  const backing = shunt < 0 ? backUpTime(-shunt) : 0;
  setOff(0, boost);
  drive(run, shunt, TIGHT_TURN_SPEED);
  drive(run, TIGHT_RADIUS * wrapAngle(Math.atan2(beside, ahead) + Math.PI / 2), TIGHT_TURN_SPEED);
  return backing + run.t;
}

/** From a stop to a stop. */
function backUpTime(distance: number): number {
  let shortest = 0;
  let longest = distance;
  for (let halving = 0; halving < HALVINGS; halving++) {
    const beforeBraking = (shortest + longest) / 2;
    setOff(0, 0);
    drive(run, beforeBraking, TIGHT_TURN_SPEED);
    if (beforeBraking + brakingWay(run.v) < distance) shortest = beforeBraking;
    else longest = beforeBraking;
  }
  return run.t + run.v / BRAKE_ACCEL;
}

function setOff(v: number, boost: number): void {
  run.t = 0;
  run.v = v;
  run.boost = boost;
}
