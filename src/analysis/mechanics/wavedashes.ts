// Wavedashes: flipping into the floor for speed.
import { FIELD_HALF_X, FIELD_HALF_Y, SUPERSONIC_SPEED } from '../../shared/field';
import type { DodgeEvent, MatchTimeline } from '../timeline/timeline';
import type { Attempt } from './attempt';
import { carUpZ, clearance, groundSpeed, UPRIGHT } from './car-state';
import { WAVEDASH_GAIN, WAVEDASH_LAND, WAVEDASH_MAX_Z, WAVEDASH_MIN_AIRTIME } from './mechanic-rules';

/** uu: with the ball or a car nearer than this the flip is for them. */
const CLEAR = 400;
/** uu from a wall */
const WALL_MARGIN = 300;
/** Seconds before the flip in which the wheels were last down. */
const AIRTIME_WINDOW = 3;
/** uu and uu/s: a car is on its wheels at this height or lower, unless it falls faster. */
const WHEELS_Z = 45;
const WHEELS_FALL = 100;
/** Seconds after the flip in which the dash shows. */
const DASH_WINDOW = 0.4;
/** uu: a car that comes up higher didn't dash. */
const DASH_MAX_Z = WAVEDASH_MAX_Z + 30;
/** How far the car's up axis rises at the landing of a dash. */
const LANDED_UPRIGHT = 0.8;

export function detectWavedashes(timeline: MatchTimeline): Attempt[] {
  const { time, players, dodges } = timeline;
  return dodges.flatMap((dodge): Attempt[] => {
    const { player, frame, torque } = dodge;
    if (!isFallingFree(timeline, dodge)) return [];
    const takeoff = lastGroundFrame(timeline, dodge);
    if (takeoff === undefined || time[frame] - time[takeoff] < WAVEDASH_MIN_AIRTIME) return [];
    const { before, after, kick, stayed, landed } = followDash(timeline, dodge);
    const isFast = kick >= WAVEDASH_GAIN || (after >= SUPERSONIC_SPEED && after >= before);
    return [
      {
        id: 'G10',
        player,
        frame,
        from: frame,
        to: frame,
        success: stayed && landed && isFast,
        confidence: torque && !torque.stale ? 0.7 : 0.6,
        details: {
          gain: after - before,
          kick,
          speed: before,
          stayed,
          landed,
          carZ: players[player].z[frame],
          airtime: time[frame] - time[takeoff],
          dodge: torque?.direction ?? null,
        },
      },
    ];
  });
}

/** Whether the car falls upright to the floor, with nothing around it. */
function isFallingFree(timeline: MatchTimeline, { player, frame }: DodgeEvent): boolean {
  const { live, kickoff, players } = timeline;
  const car = players[player];
  return (
    live[frame] === 1 &&
    !kickoff[frame] &&
    car.present[frame] === 1 &&
    car.z[frame] <= WAVEDASH_MAX_Z &&
    car.vz[frame] <= 0 &&
    carUpZ(car, frame) >= UPRIGHT &&
    Math.abs(car.x[frame]) <= FIELD_HALF_X - WALL_MARGIN &&
    Math.abs(car.y[frame]) <= FIELD_HALF_Y - WALL_MARGIN &&
    clearance(timeline, player, frame) >= CLEAR
  );
}

function lastGroundFrame({ time, live, players }: MatchTimeline, { player, frame: flip }: DodgeEvent) {
  const { present, z, vz } = players[player];
  for (let frame = flip - 1; frame >= 0 && time[flip] - time[frame] <= AIRTIME_WINDOW; frame--) {
    if (!live[frame] || !present[frame]) return undefined;
    if (z[frame] <= WHEELS_Z && vz[frame] >= -WHEELS_FALL) return frame;
  }
}

function followDash({ time, live, players, frameCount }: MatchTimeline, { player, frame: flip }: DodgeEvent) {
  const car = players[player];
  const reference = car.present[flip - 1] ? flip - 1 : flip;
  const before = groundSpeed(car, reference);
  const dash = { before, after: before, kick: 0, stayed: true, landed: false };
  for (let frame = flip + 1; frame < frameCount && live[frame] && car.present[frame]; frame++) {
    const since = time[frame] - time[flip];
    if (since > DASH_WINDOW) break;
    if (car.z[frame] > DASH_MAX_Z) dash.stayed = false;
    if (!dash.landed && car.z[frame] <= WHEELS_Z) {
      dash.landed = true;
      if (since > WAVEDASH_LAND || carUpZ(car, frame) < LANDED_UPRIGHT) dash.stayed = false;
    }
    dash.after = Math.max(dash.after, groundSpeed(car, frame));
    const kick = Math.hypot(car.vx[frame] - car.vx[reference], car.vy[frame] - car.vy[reference]);
    dash.kick = Math.max(dash.kick, kick);
  }
  return dash;
}
