// What is left in a tank while its car boosts.
import { BOOST_BURN_PER_SECOND } from '../../shared/field';
import type { CarTrack } from './actors';

/**
 * Lets a tank burn down during each boost. The game tells the level only before and after one; after a boost that
 * took nothing, as where boost is unlimited, it is the same as before.
 */
export function drainTank({ boost, boosting }: Pick<CarTrack, 'boost' | 'boosting'>, dt: Float32Array): void {
  const isLimited = boost.some(level => level < 100);
  let end = 0;
  for (let start = 0; start < boost.length; start = end) {
    const told = boost[start];
    end = start + 1;
    if (!boosting[start]) continue;
    while (boosting[end] && boost[end] === told) end++;
    // A car that is gone by then tells nothing.
    const burns = boost[end] >= 0 ? boost[end] !== told : isLimited;
    if (!burns) continue;
    for (let frame = start + 1; frame < end; frame++) {
      boost[frame] = Math.max(0, boost[frame - 1] - BOOST_BURN_PER_SECOND * dt[frame - 1]);
    }
  }
}
