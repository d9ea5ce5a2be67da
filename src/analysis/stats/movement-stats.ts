// How fast and how high a player drove in one match.
import { BOOST_SPEED_MIN, GROUND_Z, HIGH_AIR_Z, MAX_CAR_SPEED, SUPERSONIC_SPEED } from '../../shared/field';
import { speed } from '../timeline/body-math';
import type { MatchTimeline } from '../timeline/timeline';
import type { CountedPlay } from './counted-play';
import { share } from './stat-math';

/** Speeds in uu/s, distances in uu, times in seconds, `pct` fields as fractions. */
export type MovementStats = {
  avgSpeed: number;
  totalDistance: number;
  timeSupersonic: number;
  timeBoostSpeed: number;
  timeSlowSpeed: number;
  timeGround: number;
  timeLowAir: number;
  timeHighAir: number;
  timePowerslide: number;
  countPowerslide: number;
  pctSupersonic: number;
  pctBoostSpeed: number;
  pctSlowSpeed: number;
  pctGround: number;
  pctLowAir: number;
  pctHighAir: number;
  /** `avgSpeed` as a share of a car's top speed. */
  avgSpeedPct: number;
  avgPowerslideDuration: number;
  countDodges: number;
};

export function movementStats(timeline: MatchTimeline, play: CountedPlay, player: number): MovementStats {
  const speeds = speedTimes(timeline, play, player);
  const heights = heightTimes(timeline, play, player);
  const seconds = play.secondsOf[player];
  return {
    ...speeds,
    ...heights,
    ...powerslides(timeline, play, player),
    pctSupersonic: share(speeds.timeSupersonic, seconds),
    pctBoostSpeed: share(speeds.timeBoostSpeed, seconds),
    pctSlowSpeed: share(speeds.timeSlowSpeed, seconds),
    pctGround: share(heights.timeGround, seconds),
    pctLowAir: share(heights.timeLowAir, seconds),
    pctHighAir: share(heights.timeHighAir, seconds),
    avgSpeedPct: speeds.avgSpeed / MAX_CAR_SPEED,
    countDodges: timeline.dodges.filter(dodge => dodge.player === player && play.counted[dodge.frame]).length,
  };
}

function speedTimes({ dt, countdown, players }: MatchTimeline, play: CountedPlay, player: number) {
  const car = players[player];
  let totalDistance = 0;
  let movingTime = 0;
  let movingDistance = 0;
  let supersonic = 0;
  let boostSpeed = 0;
  let slow = 0;
  const frames = play.framesOf[player];
  for (let i = 0; i < frames.length; i++) {
    const frame = frames[i];
    const step = dt[frame];
    const carSpeed = speed(car, frame);
    totalDistance += carSpeed * step;
    if (!countdown[frame]) {
      movingTime += step;
      movingDistance += carSpeed * step;
    }
    if (carSpeed >= SUPERSONIC_SPEED) supersonic += step;
    else if (carSpeed >= BOOST_SPEED_MIN) boostSpeed += step;
    else slow += step;
  }
  return {
    avgSpeed: share(movingDistance, movingTime),
    totalDistance,
    timeSupersonic: supersonic,
    timeBoostSpeed: boostSpeed,
    timeSlowSpeed: slow,
  };
}

function heightTimes({ dt, players }: MatchTimeline, play: CountedPlay, player: number) {
  const { z } = players[player];
  let ground = 0;
  let lowAir = 0;
  let highAir = 0;
  for (const frame of play.framesOf[player]) {
    if (z[frame] <= GROUND_Z) ground += dt[frame];
    else if (z[frame] < HIGH_AIR_Z) lowAir += dt[frame];
    else highAir += dt[frame];
  }
  return { timeGround: ground, timeLowAir: lowAir, timeHighAir: highAir };
}

/** uu: a car that holds the handbrake higher up is flying, not sliding. */
const SLIDE_COUNT_MAX_Z = 40;

/** Slides are counted up to a wheel's bounce above the ground, but timed only on it. */
function powerslides({ dt, players }: MatchTimeline, play: CountedPlay, player: number) {
  const { z, powerslide } = players[player];
  let time = 0;
  let count = 0;
  let lastSlide = Number.NaN;
  for (const frame of play.framesOf[player]) {
    if (!powerslide[frame] || z[frame] > SLIDE_COUNT_MAX_Z) continue;
    if (z[frame] <= GROUND_Z) time += dt[frame];
    if (lastSlide !== frame - 1) count++;
    lastSlide = frame;
  }
  return { timePowerslide: time, countPowerslide: count, avgPowerslideDuration: share(time, count) };
}
