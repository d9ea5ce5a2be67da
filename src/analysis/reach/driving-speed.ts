// How fast a car gets along a path: at full throttle, and with boost while there is any.
import { BOOST_BURN_PER_SECOND, MAX_CAR_SPEED } from '../../shared/field';
import {
  BOOST_ACCEL_GROUND,
  BRAKE_ACCEL,
  THROTTLE_ACCEL_KNEE,
  THROTTLE_ACCEL_REST,
  THROTTLE_KNEE_SPEED,
  THROTTLE_MAX_SPEED,
} from './car-physics';

/** A car on its way. */
export interface Run {
  /** Seconds since it set off. */
  t: number;
  /** uu/s; below 0 it rolls backwards. */
  v: number;
  /** Of a tank of 100. */
  boost: number;
}

/** Up to the speed `end`, the acceleration is `accel` less `drag` times the speed. */
interface SpeedBand {
  accel: number;
  drag: number;
  end: number;
}

const KNEE_DRAG = THROTTLE_ACCEL_KNEE / (THROTTLE_MAX_SPEED - THROTTLE_KNEE_SPEED);
const THROTTLE_BANDS: readonly SpeedBand[] = [
  { accel: BRAKE_ACCEL, drag: 0, end: 0 },
  {
    accel: THROTTLE_ACCEL_REST,
    drag: (THROTTLE_ACCEL_REST - THROTTLE_ACCEL_KNEE) / THROTTLE_KNEE_SPEED,
    end: THROTTLE_KNEE_SPEED,
  },
  { accel: KNEE_DRAG * THROTTLE_MAX_SPEED, drag: KNEE_DRAG, end: THROTTLE_MAX_SPEED },
  { accel: 0, drag: 0, end: MAX_CAR_SPEED },
];
const BOOST_BANDS = THROTTLE_BANDS.map(band => ({ ...band, accel: band.accel + BOOST_ACCEL_GROUND }));
/** Of a search that closes in on its answer much sooner. */
const MAX_ROUNDS = 40;

function bandAt(v: number, isBoosting: boolean): SpeedBand {
  const bands = isBoosting ? BOOST_BANDS : THROTTLE_BANDS;
  if (v < 0) return bands[0];
  if (v < THROTTLE_KNEE_SPEED) return bands[1];
  return v < THROTTLE_MAX_SPEED ? bands[2] : bands[3];
}

/** Drives so far, no faster than `cap`. A car that rolls backwards makes up for that way too. */
export function drive(run: Run, distance: number, cap = MAX_CAR_SPEED): void {
  let left = distance;
  while (left > 0) {
    const { v } = run;
    if (v >= cap) {
      run.t += left / cap;
      run.v = cap;
      return;
    }
    const isBoosting = run.boost > 0;
    const band = bandAt(v, isBoosting);
    const end = Math.min(band.end, cap);
    const untilEnd = timeToSpeed(band, v, end);
    const untilEmpty = isBoosting ? run.boost / BOOST_BURN_PER_SECOND : Number.POSITIVE_INFINITY;
    let time = Math.min(untilEnd, untilEmpty);
    const covered = time < Number.POSITIVE_INFINITY ? distanceIn(band, v, time) : time;
    if (covered >= left) {
      time = timeFor(band, v, left, time);
      run.v = speedAfter(band, v, time);
      left = 0;
    } else {
      run.v = time === untilEnd ? end : speedAfter(band, v, time);
      left -= covered;
    }
    run.t += time;
    if (isBoosting) run.boost = time === untilEmpty ? 0 : run.boost - time * BOOST_BURN_PER_SECOND;
  }
}

function timeToSpeed({ accel, drag }: SpeedBand, v: number, end: number): number {
  if (drag === 0) return accel > 0 ? (end - v) / accel : Number.POSITIVE_INFINITY;
  const limit = accel / drag;
  return limit > end ? Math.log((limit - v) / (limit - end)) / drag : Number.POSITIVE_INFINITY;
}

function distanceIn({ accel, drag }: SpeedBand, v: number, time: number): number {
  if (drag === 0) return (v + (accel * time) / 2) * time;
  const limit = accel / drag;
  return limit * time - ((limit - v) * (1 - Math.exp(-drag * time))) / drag;
}

function speedAfter({ accel, drag }: SpeedBand, v: number, time: number): number {
  if (drag === 0) return v + accel * time;
  const limit = accel / drag;
  return limit - (limit - v) * Math.exp(-drag * time);
}

/** The time that a distance takes within a band; at most `longest`. */
function timeFor({ accel, drag }: SpeedBand, v: number, distance: number, longest: number): number {
  if (drag === 0) {
    return accel === 0 ? distance / v : (Math.sqrt(v * v + 2 * accel * distance) - v) / accel;
  }
  const limit = accel / drag;
  const lag = (limit - v) / drag;
  let time = longest < Number.POSITIVE_INFINITY ? longest : (distance + lag) / limit;
  // Newton's method: from above, it closes in on a curve that bends upwards.
  for (let round = 0; round < MAX_ROUNDS; round++) {
    const fade = Math.exp(-drag * time);
    const step = (limit * time - lag * (1 - fade) - distance) / Math.max(1e-6, limit - (limit - v) * fade);
    time -= step;
    if (Math.abs(step) < 1e-9) break;
  }
  return time;
}
