// The walls as a driver sees them: laid flat, as a floor that goes on beyond the edges of the field.
import { FIELD_HALF_X, FIELD_HALF_Y, GOAL_HALF_WIDTH, GOAL_HEIGHT, GRAVITY } from '../../shared/field';
import { BALL_CONTACT, CAR_REST_Z } from './car-physics';
import type { CarState, Vector3 } from './car-state';
import { driveTime, type FloorCar, floorReach } from './driving';
import { headingOf } from './heading';
import { jumpTime } from './jumping';

/** How near a jumping car gets to the ball, as seen from above and as seen from the side. */
const JUMP_CONTACT = 0.7 * BALL_CONTACT;
/** Where a car is that stands at the foot of a wall or drives on it. */
const EDGE_X = FIELD_HALF_X - CAR_REST_Z;
const EDGE_Y = FIELD_HALF_Y - CAR_REST_Z;

/** A car on its wheels. `isLanding` when they have only just touched the surface. */
export function floorCarOf(car: CarState, isLanding: boolean): FloorCar {
  const { boost, forward, position, surface, up, velocity } = car;
  const isWall = surface === 'wall';
  const isSide = Math.abs(up[0]) > Math.abs(up[1]);
  const outX = isWall && isSide ? Math.sign(position[0]) : 0;
  const outY = isWall && !isSide ? Math.sign(position[1]) : 0;
  const layFlat = ([x, y, z]: Vector3): Vector3 => [x + outX * z, y + outY * z, 0];
  const [x, y] = layFlat([position[0], position[1], position[2] - CAR_REST_Z]);
  const [headingX, headingY] = headingOf(layFlat(forward), layFlat(velocity));
  const v = velocity[0] * forward[0] + velocity[1] * forward[1] + velocity[2] * forward[2];
  return { x, y, headingX, headingY, v, boost, isLanding, canFlip: !isWall };
}

/** How soon the car touches a ball from a surface, or in a jump off it; `limit` when it can't be there sooner. */
export function rollTime(car: FloorCar, x: number, y: number, z: number, limit: number): number {
  const fromFloor = touchTime(z, limit, (reach, best) => driveTime(car, x, y, reach, best));
  if (z - CAR_REST_Z <= BALL_CONTACT) return fromFloor;
  const [outX, outY] = [Math.sign(x), Math.sign(y)];
  const fromSide = touchTime(FIELD_HALF_X - Math.abs(x), fromFloor, (reach, best) =>
    climbTime(z, EDGE_X - outX * car.x, up => driveTime(car, outX * (EDGE_X + up), y, reach, best)),
  );
  if (Math.abs(x) <= GOAL_HALF_WIDTH && z <= GOAL_HEIGHT) return fromSide;
  return touchTime(FIELD_HALF_Y - Math.abs(y), fromSide, (reach, best) =>
    climbTime(z, EDGE_Y - outY * car.y, up => driveTime(car, x, outY * (EDGE_Y + up), reach, best)),
  );
}

/** For a ball so far from a surface. `drive` answers when the car gets near enough to where that is. */
function touchTime(away: number, limit: number, drive: (reach: number, limit: number) => number): number {
  const reach = floorReach(away);
  if (reach >= 0) return drive(reach, limit);
  const jumping = jumpTime(away - CAR_REST_Z - JUMP_CONTACT);
  return jumping < limit ? Math.min(limit, Math.max(jumping, drive(JUMP_CONTACT, limit))) : limit;
}

/** `toWall` is how far the car is from the wall; 0 or less when it is on it. */
function climbTime(z: number, toWall: number, driveUp: (height: number) => number): number {
  const height = z - CAR_REST_Z;
  const climbing = (driveUp(height) * height) / (Math.max(0, toWall) + height);
  // Meanwhile gravity pulls the car back as far as it would fall in the air.
  return driveUp(height + (GRAVITY / 2) * climbing * climbing);
}
