// Boost management: how much boost is burnt at a speed that can't rise any more.
import { BOOST_BURN_PER_SECOND } from '../../shared/field';
import { roundTo } from '../../shared/round';
import { numberText } from '../../shared/wording';
import { speed } from '../timeline/body-math';
import type { MatchTimeline, TimelinePlayer } from '../timeline/timeline';
import { type Measured, measuredMechanic } from './mechanic';

/** Seconds of live play that a share needs. */
export const MIN_MEASURE_SECONDS = 60;
/** uu/s: no boost makes a car faster from here on. */
const WASTE_SPEED = 2280;
/** A tank that was last seen with no more than this has nothing to burn. */
const EMPTY_TANK = 0.4;
/** Seconds that a tap holds the boost. */
const TAP_MIN = 0.05;
const TAP_MAX = 0.35;

export const boostManagement = measuredMechanic({
  id: 'G14',
  name: 'Boost management',
  group: 'Ground',
  attempt: 'Measured over all your boost use in live play.',
  success:
    `Boost held while already at top speed (${numberText(WASTE_SPEED)} uu/s or more) is wasted: it cannot make ` +
    'you faster. Short taps (feathering) are shown beside it.',
  measure: { label: 'Boost wasted at top speed', higherIsBetter: false, good: 0.1 },
  extras: [
    { key: 'tapShare', label: 'Boost presses that were short taps', unit: 'pct' },
    { key: 'tapsPerMin', label: 'Taps per minute', unit: 'per-min' },
  ],
  confidence: 'low',
  confidenceNote:
    'Pros measured higher than ranked players here (they keep boosting at top speed), so read it as a habit, not ' +
    'a skill level.',
  measureAll,
});

function measureAll(timeline: MatchTimeline): Measured[] {
  return timeline.players.map(car => {
    const { live, used, wasted, presses, taps } = boostUse(timeline, car);
    return {
      quality: live >= MIN_MEASURE_SECONDS && used > 0 ? wasted / used : null,
      values: {
        boostUsed: roundTo(used, 0),
        presses,
        tapShare: presses > 0 ? taps / presses : null,
        tapsPerMin: live > 0 ? (taps * 60) / live : null,
      },
    };
  });
}

function boostUse({ frameCount, live, time, dt }: MatchTimeline, car: TimelinePlayer) {
  const use = { live: 0, used: 0, wasted: 0, presses: 0, taps: 0 };
  let tank = Number.NaN;
  /** The frame in which the boost was pressed, while it is held. */
  let pressed = -1;
  for (let frame = 0; frame < frameCount; frame++) {
    if (!Number.isNaN(car.boost[frame])) tank = car.boost[frame];
    const plays = live[frame] && car.present[frame];
    if (plays) use.live += dt[frame];
    if (plays && car.boosting[frame] && tank > EMPTY_TANK) {
      if (pressed < 0) pressed = frame;
      const burnt = BOOST_BURN_PER_SECOND * dt[frame];
      use.used += burnt;
      if (speed(car, frame) >= WASTE_SPEED) use.wasted += burnt;
    } else if (pressed >= 0) {
      const held = time[frame] - time[pressed];
      use.presses++;
      if (held >= TAP_MIN && held <= TAP_MAX) use.taps++;
      pressed = -1;
    }
  }
  return use;
}
