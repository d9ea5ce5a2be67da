// Who gets to the ball first, and who still gets between it and the goal.
import { FIELD_HALF_Y, GOAL_HEIGHT, MAX_CAR_SPEED, upfield } from '../../shared/field';
import { distance } from '../timeline/body-math';
import type { MatchTimeline, Team } from '../timeline/timeline';

/** uu: a car whose centre is this near has reached the ball, or a point of its way. */
const REACHED = 180;
/** uu/s: no car that wants to closes in on the ball more slowly. */
const LEAST_CLOSING_SPEED = 900;
/** Seconds */
const REACTION = 0.2;
/** uu/s towards a point of the shot's line. */
const DEFENDER_SPEED = 1961;
/** uu/s along the shot's line. */
const SHOT_SPEED = 2305;
/** Seconds: a defender who gets between ball and goal this much too late is beaten. */
export const OUT_MARGIN = 0.75;
/** The points of the shot's line at which a defender can be in time. */
const LINE_POINTS = 10;

/** Seconds that a car needs to reach the ball. */
export function timeToBall({ ball, players }: MatchTimeline, player: number, frame: number): number {
  const car = players[player];
  const away = distance(car, ball, frame);
  const closing =
    -(
      (car.vx[frame] - ball.vx[frame]) * (car.x[frame] - ball.x[frame]) +
      (car.vy[frame] - ball.vy[frame]) * (car.y[frame] - ball.y[frame]) +
      (car.vz[frame] - ball.vz[frame]) * (car.z[frame] - ball.z[frame])
    ) / (away || 1);
  return Math.max(0, away - REACHED) / Math.min(MAX_CAR_SPEED, Math.max(LEAST_CLOSING_SPEED, closing));
}

/** Seconds until the team's first car reaches the ball. */
export function teamTimeToBall(timeline: MatchTimeline, team: Team, frame: number): number {
  let least = Number.POSITIVE_INFINITY;
  for (const [player, car] of timeline.players.entries()) {
    if (car.team === team && car.present[frame]) least = Math.min(least, timeToBall(timeline, player, frame));
  }
  return least;
}

/**
 * Seconds by which a defender comes too late to get in front of a shot, negative when in time. The attackers shoot
 * after `attackersTime` seconds, at the middle of the goal.
 */
export function lateness(
  { ball, players }: MatchTimeline,
  defender: number,
  attackers: Team,
  frame: number,
  attackersTime: number,
): number {
  const car = players[defender];
  const wayX = -ball.x[frame];
  const wayY = upfield(attackers, FIELD_HALF_Y) - ball.y[frame];
  const wayZ = GOAL_HEIGHT / 2 - ball.z[frame];
  const length = Math.sqrt(wayX * wayX + wayY * wayY + wayZ * wayZ);
  let least = Number.POSITIVE_INFINITY;
  for (let point = 1; point <= LINE_POINTS; point++) {
    const part = point / LINE_POINTS;
    const x = ball.x[frame] + wayX * part - car.x[frame];
    const y = ball.y[frame] + wayY * part - car.y[frame];
    const z = ball.z[frame] + wayZ * part - car.z[frame];
    const away = Math.sqrt(x * x + y * y + z * z);
    const defenderTime = REACTION + Math.max(0, away - REACHED) / DEFENDER_SPEED;
    least = Math.min(least, defenderTime - attackersTime - (length * part) / SHOT_SPEED);
  }
  return least;
}

/** uu by which a defender is behind the ball: farther up the field, and farther from the goal. */
export function behindBall(
  { ball, players }: MatchTimeline,
  defender: number,
  attackers: Team,
  frame: number,
) {
  const car = players[defender];
  const goalY = upfield(attackers, FIELD_HALF_Y);
  const toGoal = ({ x, y, z }: typeof car | typeof ball) =>
    Math.hypot(x[frame], y[frame] - goalY, z[frame] - GOAL_HEIGHT / 2);
  const upTheField = upfield(attackers, ball.y[frame] - car.y[frame]);
  return Math.min(upTheField, toGoal(car) - toGoal(ball));
}
