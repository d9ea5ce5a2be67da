// Speed and momentum: how much of the time on the wheels a player is fast, and how often one brakes hard for nothing.
import { BOOST_SPEED_MIN } from '../../shared/field';
import { roundTo } from '../../shared/round';
import { numberText } from '../../shared/wording';
import { frameAt } from '../timeline/match-time';
import type { MatchTimeline } from '../timeline/timeline';
import { MIN_MEASURE_SECONDS } from './boost-management';
import { clearance, groundSpeed, isGrounded } from './car-state';
import { type Measured, measuredMechanic } from './mechanic';

/** uu/s that a car has at least before a hard slowdown, and that it loses in it. */
const SLOWDOWN_FROM = 1000;
const SLOWDOWN_LOSS = 600;
/** Seconds that a hard slowdown takes at most. */
const SLOWDOWN_WINDOW = 0.5;
/** uu: with the ball or a car nearer than this there is a reason to brake. */
const SLOWDOWN_CLEAR = 900;
/** Seconds from one hard slowdown to the next. */
const SLOWDOWN_GAP = 1;
/** Seconds after a landing that may still cost speed. */
const LANDING_DELAY = 0.5;

export const speedManagement = measuredMechanic({
  id: 'G15',
  name: 'Speed and momentum',
  group: 'Ground',
  attempt: 'Measured over your time on your wheels in live play.',
  success:
    `Keeping speed: driving at ${numberText(BOOST_SPEED_MIN)} uu/s (the top speed without boost) or faster. Beside it: ` +
    'how much of that you kept without boosting, and how often you braked hard with nothing near you.',
  measure: { label: 'Ground time at speed', higherIsBetter: true, good: 0.6 },
  extras: [
    { key: 'fastNoBoostShare', label: 'At speed without boosting', unit: 'pct' },
    { key: 'slowdownsPerMin', label: 'Hard slowdowns per minute', unit: 'per-min' },
  ],
  confidence: 'medium',
  confidenceNote: 'Throttle and brake inputs are not read yet, so it comes from the speed trace alone.',
  measureAll,
});

function measureAll(timeline: MatchTimeline): Measured[] {
  return timeline.players.map((_, player) => {
    const { live, ground, fast, fastNoBoost, slowdowns } = groundPlay(timeline, player);
    const measured = live >= MIN_MEASURE_SECONDS;
    return {
      quality: measured && ground > 0 ? fast / ground : null,
      values: {
        slowdownsPerMin: measured ? (slowdowns * 60) / live : null,
        fastNoBoostShare: ground > 0 ? fastNoBoost / ground : null,
        groundSeconds: roundTo(ground, 0),
      },
    };
  });
}

function groundPlay(timeline: MatchTimeline, player: number) {
  const { frameCount, live, time, dt, players } = timeline;
  const car = players[player];
  const play = { live: 0, ground: 0, fast: 0, fastNoBoost: 0, slowdowns: 0 };
  let lastInAir = Number.NEGATIVE_INFINITY;
  let lastSlowdown = Number.NEGATIVE_INFINITY;
  for (let frame = 0; frame < frameCount; frame++) {
    if (!live[frame] || !car.present[frame]) continue;
    play.live += dt[frame];
    if (!isGrounded(car, frame)) {
      lastInAir = time[frame];
      continue;
    }
    play.ground += dt[frame];
    if (groundSpeed(car, frame) >= BOOST_SPEED_MIN) {
      play.fast += dt[frame];
      if (!car.boosting[frame]) play.fastNoBoost += dt[frame];
    }
    if (time[frame] - lastSlowdown < SLOWDOWN_GAP || time[frame] - lastInAir < LANDING_DELAY) continue;
    if (!isHardSlowdown(timeline, player, frame)) continue;
    play.slowdowns++;
    lastSlowdown = time[frame];
  }
  return play;
}

function isHardSlowdown(timeline: MatchTimeline, player: number, from: number): boolean {
  const { live, time, players } = timeline;
  const car = players[player];
  const speedBefore = groundSpeed(car, from);
  const isRepeated = car.vx[from] === car.vx[from - 1] && car.vy[from] === car.vy[from - 1];
  if (speedBefore < SLOWDOWN_FROM || isRepeated) return false;
  const end = frameAt(timeline, time[from] + SLOWDOWN_WINDOW, from);
  let slowest = speedBefore;
  for (let frame = from; frame <= end; frame++) slowest = Math.min(slowest, groundSpeed(car, frame));
  if (speedBefore - slowest < SLOWDOWN_LOSS) return false;
  for (let frame = from; frame <= end; frame++) {
    const isPlain = live[frame] && isGrounded(car, frame) && !car.powerslide[frame];
    if (!isPlain || clearance(timeline, player, frame) < SLOWDOWN_CLEAR) return false;
  }
  return true;
}
