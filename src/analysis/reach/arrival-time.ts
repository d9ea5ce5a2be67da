// How soon a perfect player in a car could touch a ball at any point of the field.
import { BALL_CONTACT } from './car-physics';
import type { CarState } from './car-state';
import { flightOf } from './flight';
import { landingOf } from './landing';
import { floorCarOf, rollTime } from './surfaces';

/** The height of a unit vector out of the roof below which a car hangs on the ceiling, and falls. */
const HANGING = -0.7;

/** Seconds until the car touches a ball there. */
export type ArrivalTime = (x: number, y: number, z: number) => number;

/** Works out once what doesn't depend on the point. The answer is `limit` where the car can't be sooner. */
export function arrivalTimeOf(car: CarState, limit = Number.POSITIVE_INFINITY): ArrivalTime {
  const [carX, carY, carZ] = car.position;
  const isFalling = car.surface === 'air' || car.up[2] < HANGING;
  const [landing, landed] = isFalling ? landingOf(car) : [0, car];
  const rolling = floorCarOf(landed, isFalling);
  const fly = flightOf(car);
  const flyAgain = isFalling ? flightOf(landed) : undefined;

  return (x, y, z) => {
    if ((x - carX) ** 2 + (y - carY) ** 2 + (z - carZ) ** 2 <= BALL_CONTACT ** 2) return 0;
    let best = limit;
    if (landing < limit) {
      const left = rollTime(rolling, x, y, z, limit - landing);
      best = landing + (flyAgain ? flyAgain(x, y, z, left) : left);
    }
    return fly(x, y, z, best);
  };
}
