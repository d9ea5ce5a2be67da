// A replay tells a motion only every few frames and repeats it in between. Played back like that everything
// would stutter, so the frames between two updates are filled in.
import { hermite, lerp, type Rotation, slerp } from '../../shared/between-frames';
import type { PlaybackBody } from './playback';

/** Seconds: nothing is made up for a longer silence. */
const MAX_FILL_GAP = 1;
/** uu: a body that got farther between two updates was put there. */
const FILL_TELEPORT = 1500;

const UPDATED_COLUMNS = ['x', 'y', 'z', 'vx', 'vy', 'vz', 'qx', 'qy', 'qz', 'qw'] as const;
const STRAIGHT_COLUMNS = ['vx', 'vy', 'vz', 'avx', 'avy', 'avz'] as const;
const rotation: Rotation = { qx: 0, qy: 0, qz: 0, qw: 1 };

/** `isBreak` tells where a frame doesn't follow from the one before. */
export function fillBetweenUpdates(
  body: PlaybackBody,
  time: Float64Array,
  isBreak: (frame: number) => boolean,
): void {
  let last = -1;
  for (let frame = 0; frame < time.length; frame++) {
    if (isBreak(frame)) last = -1;
    if (frame > 0 && UPDATED_COLUMNS.every(column => body[column][frame] === body[column][frame - 1])) {
      continue;
    }
    if (last >= 0 && frame - last > 1) fillSpan(body, time, last, frame);
    last = frame;
  }
}

function fillSpan(body: PlaybackBody, time: Float64Array, from: number, to: number): void {
  const { x, y, z, vx, vy, vz, qx, qy, qz, qw } = body;
  const span = time[to] - time[from];
  const way = Math.hypot(x[to] - x[from], y[to] - y[from], z[to] - z[from]);
  if (span <= 0 || span > MAX_FILL_GAP || way > FILL_TELEPORT) return;
  for (let frame = from + 1; frame < to; frame++) {
    const f = (time[frame] - time[from]) / span;
    x[frame] = hermite(x[from], vx[from], x[to], vx[to], span, f);
    y[frame] = hermite(y[from], vy[from], y[to], vy[to], span, f);
    z[frame] = hermite(z[from], vz[from], z[to], vz[to], span, f);
    for (const column of STRAIGHT_COLUMNS) {
      body[column][frame] = lerp(body[column][from], body[column][to], f);
    }
    slerp(body, from, to, f, rotation);
    qx[frame] = rotation.qx;
    qy[frame] = rotation.qy;
    qz[frame] = rotation.qz;
    qw[frame] = rotation.qw;
  }
}
