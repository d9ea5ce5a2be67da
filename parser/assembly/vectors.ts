// Vectors and the state of rigid bodies: where the ball and the cars are, how they move and how they are turned.

import { readBelow, readBit, readBits, skipBits } from './bits';
import { write } from './json';
import { writeHundredths, writeNumber } from './numbers';
import { netVersion } from './version';

// The stream counts in units that became finer over the years; the text holds hundredths of today's.
let largestWidth: i32 = 0;
let locationScale: i32 = 0;
let velocityScale: i32 = 0;
let hasQuaternions: bool = false;

export function prepareVectors(): void {
  const net = netVersion();
  largestWidth = net < 7 ? 20 : 22;
  locationScale = net < 5 ? 100 : 1;
  velocityScale = net < 5 ? 10 : 1;
  hasQuaternions = net >= 7;
}

/** Writes a vector in hundredths of `scale`. */
export function writeVector(scale: i32 = 1): void {
  const width = readBelow(largestWidth) + 2;
  const middle = 1 << (width - 1);
  const x = <i32>readBits(width) - middle;
  const y = <i32>readBits(width) - middle;
  const z = <i32>readBits(width) - middle;
  write('{"x":');
  writeHundredths(x * scale);
  write(',"y":');
  writeHundredths(y * scale);
  write(',"z":');
  writeHundredths(z * scale);
  write('}');
}

export function skipVector(): void {
  skipBits(3 * (readBelow(largestWidth) + 2));
}

export function skipByteRotation(): void {
  for (let axis = 0; axis < 3; axis++) if (readBit()) skipBits(8);
}

export function writeRigidBody(): void {
  const isAsleep = readBit();
  write('{"location":');
  writeVector(locationScale);
  write(',"rotation":');
  if (hasQuaternions) writeQuaternion();
  else writeAngles();
  if (isAsleep) {
    write(',"linear_velocity":null,"angular_velocity":null}');
    return;
  }
  write(',"linear_velocity":');
  writeVector(velocityScale);
  write(',"angular_velocity":');
  writeVector(velocityScale);
  write('}');
}

/** Three of the four components come in 18 bits each, from -√½ to √½; the largest one follows from them. */
function writeQuaternion(): void {
  const largest = readBits(2);
  const a = readComponent();
  const b = readComponent();
  const c = readComponent();
  const d = Math.sqrt(Math.max(0, 1 - a * a - b * b - c * c));
  if (largest === 0) writeRotation(d, a, b, c);
  else if (largest === 1) writeRotation(a, d, b, c);
  else if (largest === 2) writeRotation(a, b, d, c);
  else writeRotation(a, b, c, d);
}

function readComponent(): f64 {
  return (<f64>readBits(18) / 262143 - 0.5) * Math.SQRT2;
}

/** Older replays have pitch, yaw and roll in 65536ths of a full turn. */
function writeAngles(): void {
  const pitch = readHalfAngle();
  const yaw = readHalfAngle();
  const roll = readHalfAngle();
  const sp = Math.sin(pitch);
  const cp = Math.cos(pitch);
  const sy = Math.sin(yaw);
  const cy = Math.cos(yaw);
  const sr = Math.sin(roll);
  const cr = Math.cos(roll);
  writeRotation(
    cr * sp * sy - sr * cp * cy,
    -cr * sp * cy - sr * cp * sy,
    cr * cp * sy - sr * sp * cy,
    cr * cp * cy + sr * sp * sy,
  );
}

function readHalfAngle(): f64 {
  return (<f64>readBits(16) / 65536) * Math.PI;
}

function writeRotation(x: f64, y: f64, z: f64, w: f64): void {
  write('{"x":');
  writeNumber(x);
  write(',"y":');
  writeNumber(y);
  write(',"z":');
  writeNumber(z);
  write(',"w":');
  writeNumber(w);
  write('}');
}
