// How soon a perfect player in a car could touch a ball at any point of the field.
import { flightOf } from './aerial';
import { BALL_CONTACT, CAR_REST_Z } from './car-physics';
import type { CarState } from './car-state';
import { dodgeOf } from './dodging';
import { driveTime, floorReach } from './driving';
import { jumpTime } from './jumping';
import { canDodge, landingOf } from './landing';
import { climbTime } from './wall-climb';

/** uu: a car on the floor needn't fly to what is lower. */
const MIN_FLIGHT_Z = 300;
/** How near a jumping car gets to the ball, as seen from above and as seen from the side. */
const JUMP_CONTACT = 0.7 * BALL_CONTACT;

/** Seconds until the car touches a ball there. */
export type ArrivalTime = (x: number, y: number, z: number) => number;

/** Works out once what doesn't depend on the point. The answer is `limit` where the car can't be sooner. */
export function arrivalTimeOf(car: CarState, limit = Number.POSITIVE_INFINITY): ArrivalTime {
  const [carX, carY, carZ] = car.position;
  const landing = landingOf(car);
  // Without boost, a car in the air still goes where it falls.
  const fly = car.boost > 0 || car.surface === 'air' ? flightOf(car) : undefined;
  const dodge = canDodge(car) ? dodgeOf(car) : undefined;
  const minFlightZ = car.surface === 'ground' ? MIN_FLIGHT_Z : Number.NEGATIVE_INFINITY;

  return (x, y, z) => {
    if ((x - carX) ** 2 + (y - carY) ** 2 + (z - carZ) ** 2 <= BALL_CONTACT ** 2) return 0;
    let best = limit;
    const driveBy = (reach: number) => landing.t + driveTime(landing, x, y, reach, best - landing.t);
    const reach = floorReach(z);
    if (!Number.isNaN(reach)) best = Math.min(best, driveBy(reach));
    const jumping = landing.t + jumpTime(z - CAR_REST_Z - JUMP_CONTACT);
    if (jumping > landing.t && jumping < best)
      best = Math.min(best, Math.max(jumping, driveBy(JUMP_CONTACT)));
    if (fly && z > minFlightZ) best = Math.min(best, fly(x, y, z, best));
    if (dodge) best = Math.min(best, dodge(x, y, z, best));
    return Math.min(best, climbTime(landing, x, y, z, best));
  };
}
