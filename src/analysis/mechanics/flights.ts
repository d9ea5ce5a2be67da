// The stretches that a car spends in the air, and what it left from.
import { carAxes, carSurface } from '../timeline/car-axes';
import type { MatchTimeline, TimelinePlayer } from '../timeline/timeline';

/** A car at this height or lower is never in the air. */
export const AIR_Z = 60;
/** Seconds: a shorter landing doesn't end a flight. */
const LANDING_GAP = 0.1;

export interface Flight {
  player: number;
  /** The first and the last frame in the air. */
  start: number;
  end: number;
  /** What the car left from, "unknown" when play or the recording began with it in the air. */
  launch: 'ground' | 'wall' | 'unknown';
  maxZ: number;
}

export function inAir(car: TimelinePlayer, frame: number): boolean {
  const { x, y, z, yaw, pitch, roll } = car;
  if (!car.present[frame] || z[frame] <= AIR_Z) return false;
  const { up } = carAxes(yaw[frame], pitch[frame], roll[frame]);
  return carSurface(x[frame], y[frame], z[frame], up) === 'air';
}

/** Player by player, each in the order of their start. */
export function findFlights(timeline: MatchTimeline): Flight[] {
  return timeline.players.flatMap((_, player) => flightsOf(timeline, player));
}

function flightsOf({ time, live, players, frameCount }: MatchTimeline, player: number): Flight[] {
  const car = players[player];
  const flights: Flight[] = [];
  let flight: Flight | undefined;
  for (let frame = 0; frame < frameCount; frame++) {
    if (!live[frame] || !car.present[frame]) flight = undefined;
    else if (inAir(car, frame)) {
      if (!flight) {
        const wasSeen = frame > 0 && live[frame - 1] && car.present[frame - 1];
        const surface = car.z[frame - 1] <= AIR_Z ? 'ground' : 'wall';
        flight = { player, start: frame, end: frame, launch: wasSeen ? surface : 'unknown', maxZ: 0 };
        flights.push(flight);
      }
      flight.end = frame;
      flight.maxZ = Math.max(flight.maxZ, car.z[frame]);
    } else if (flight && time[frame] - time[flight.end] > LANDING_GAP) flight = undefined;
  }
  return flights;
}
