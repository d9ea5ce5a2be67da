// Which way a dodge went, told by the torque that turned the car.
import { roundTo } from '../../shared/round';
import type { DodgeDirection, DodgeTorque } from './timeline';

/** A shorter torque has no direction: the player dodged with the stick at rest. */
const ZERO_TORQUE = 0.01;
/** Half the width of the forward, back, left and right sectors. */
const CARDINAL_DODGE_DEGREES = 22.5;

const CARDINALS: readonly (readonly [DodgeDirection, degrees: number])[] = [
  ['forward', 0],
  ['back', 180],
  ['right', 90],
  ['left', -90],
];

export function dodgeTorque(tx: number, ty: number, stale: boolean): DodgeTorque {
  const forward = ty;
  // Subtracted from 0 so that no torque gives no -0.
  const right = 0 - tx;
  if (Math.hypot(tx, ty) < ZERO_TORQUE) {
    return { tx, ty, forward, right, direction: 'none', angle: null, stale };
  }
  const angle = roundTo((Math.atan2(right, forward) * 180) / Math.PI, 1);
  const cardinal = CARDINALS.find(([, degrees]) => {
    const apart = Math.abs(angle - degrees);
    return Math.min(apart, 360 - apart) <= CARDINAL_DODGE_DEGREES;
  });
  return { tx, ty, forward, right, direction: cardinal?.[0] ?? 'diagonal', angle, stale };
}
