// Reading a recorded motion between its frames.

/** The last of the rising times at or before `t`; 0 when none is. */
export function frameIndexAt(times: ArrayLike<number>, t: number): number {
  let frame = 0;
  let end = times.length;
  while (end - frame > 1) {
    const middle = (frame + end) >> 1;
    if (times[middle] <= t) frame = middle;
    else end = middle;
  }
  return frame;
}

export function lerp(a: number, b: number, f: number): number {
  return a + (b - a) * f;
}

/** One coordinate on the curve from `pa` to `pb` that leaves and arrives at the given speeds, `span` seconds long. */
export function hermite(pa: number, va: number, pb: number, vb: number, span: number, f: number): number {
  const f2 = f * f;
  const f3 = f2 * f;
  const away = 2 * f3 - 3 * f2 + 1;
  return away * pa + (f3 - 2 * f2 + f) * span * va + (1 - away) * pb + (f3 - f2) * span * vb;
}

/** A unit quaternion. */
export interface Rotation {
  qx: number;
  qy: number;
  qz: number;
  qw: number;
}

/** Above this cosine two rotations are so alike that a straight blend is as good, and safe to divide by. */
const NEARLY_EQUAL = 0.9995;

/** The rotation on the shorter way from frame `i` to frame `j`. */
export function slerp(
  { qx, qy, qz, qw }: { [Part in keyof Rotation]: ArrayLike<number> },
  i: number,
  j: number,
  f: number,
  into: Rotation,
): void {
  const cos = qx[i] * qx[j] + qy[i] * qy[j] + qz[i] * qz[j] + qw[i] * qw[j];
  let ofA = 1 - f;
  let ofB = f;
  if (Math.abs(cos) < NEARLY_EQUAL) {
    const angle = Math.acos(Math.abs(cos));
    ofA = Math.sin(ofA * angle);
    ofB = Math.sin(ofB * angle);
  }
  if (cos < 0) ofB = -ofB;
  const x = ofA * qx[i] + ofB * qx[j];
  const y = ofA * qy[i] + ofB * qy[j];
  const z = ofA * qz[i] + ofB * qz[j];
  const w = ofA * qw[i] + ofB * qw[j];
  const length = Math.sqrt(x * x + y * y + z * z + w * w) || 1;
  into.qx = x / length;
  into.qy = y / length;
  into.qz = z / length;
  into.qw = w / length;
}
