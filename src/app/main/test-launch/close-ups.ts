// Finds the moments of a match that show from close by how cars, boost and pads are drawn.
import {
  CAR_BOOSTING,
  CAR_ON_GROUND,
  CAR_SUPERSONIC,
  type Playback,
  type PlaybackBody,
} from '../../../analysis/reach/playback';

type Point = [x: number, y: number, z: number];

/** A time, and from where the viewer's `show` looks then. */
export interface CloseUp {
  name: string;
  t: number;
  shot: { camera: 'chase'; player: number } | { from: Point; at: Point };
}

/** So long a car's trail has grown. */
const STEADY_FRAMES = 11;
/** Seconds in which an explosion unfolds, or the boost on a pad. */
const UNFOLDING = 0.15;

/** Those that the match has, at most one of each name. */
export function closeUps(playback: Playback): CloseUp[] {
  const found = [
    orangeCar(playback),
    behindCar('fx-boost', CAR_BOOSTING, playback),
    behindCar('fx-supersonic', CAR_SUPERSONIC, playback),
    demolition(playback),
    padComingBack(playback),
  ];
  return found.filter(closeUp => closeUp !== undefined);
}

function orangeCar(playback: Playback): CloseUp | undefined {
  const { cars, players, t } = playback;
  const player = players.findIndex(({ team }) => team === 1);
  const frame = player < 0 ? -1 : steadyFrame(cars[player], CAR_BOOSTING);
  if (frame < 0) return undefined;
  const { vx, vy } = cars[player];
  const speed = Math.hypot(vx[frame], vy[frame]);
  const [x, y] = [vx[frame] / speed, vy[frame] / speed];
  const at = placeOf(cars[player], frame);
  // Ahead of it and to its side.
  return lookAt('orange-closeup', t[frame], at, [260 * x - 200 * y, 260 * y + 200 * x, 150]);
}

function behindCar(name: string, flag: number, { cars, t }: Playback): CloseUp | undefined {
  const frames = cars.map(car => steadyFrame(car, flag));
  const player = frames.findIndex(frame => frame >= 0);
  return player < 0 ? undefined : { name, t: t[frames[player]], shot: { camera: 'chase', player } };
}

/** The first frame up to which a car on the ground has boosted or been supersonic for a while; -1 without one. */
function steadyFrame({ flags }: Playback['cars'][number], flag: number): number {
  let steady = 0;
  return flags.findIndex(now => {
    steady = now & flag && now & CAR_ON_GROUND ? steady + 1 : 0;
    return steady >= STEADY_FRAMES;
  });
}

function demolition({ cars, events }: Playback): CloseUp | undefined {
  const { frame, t, victim } = events.find(({ kind }) => kind === 'demo') ?? {};
  if (frame === undefined || t === undefined || victim === undefined) return undefined;
  return lookAt('fx-demo', t + UNFOLDING, placeOf(cars[victim], Math.max(0, frame - 1)), [900, -900, 700]);
}

function padComingBack({ cut, frameCount, pads, t }: Playback): CloseUp | undefined {
  const { active, big } = pads;
  for (let frame = 1; frame < frameCount; frame++) {
    if (cut[frame]) continue;
    const now = frame * big.length;
    const pad = big.findIndex((isBig, pad) => isBig * active[now + pad] > active[now - big.length + pad]);
    if (pad >= 0) return lookAt('fx-respawn', t[frame] + UNFOLDING, placeOf(pads, pad), [450, -450, 600]);
  }
  return undefined;
}

function lookAt(name: string, t: number, at: Point, [x, y, z]: Point): CloseUp {
  return { name, t, shot: { from: [at[0] + x, at[1] + y, at[2] + z], at } };
}

function placeOf({ x, y, z }: Pick<PlaybackBody, 'x' | 'y' | 'z'>, index: number): Point {
  return [x[index], y[index], z[index]];
}
