import { Group, PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/addons/controls/OrbitControls.js';
import { expect, test } from 'vitest';
import { FIELD_OF_VIEW } from './camera-poses';
import { PlaybackCamera } from './cameras';
import type { CameraId } from './keys';

type Place = [x: number, y: number, z: number];

/** A camera with a way to tell how far from the middle of its picture a place is: less than 1 is in sight. */
function madeCamera(mode: CameraId) {
  const camera = new PerspectiveCamera(FIELD_OF_VIEW, 1.6, 20, 60_000);
  const orbit = { target: new Vector3(), update: () => camera.lookAt(orbit.target) };
  const playback = new PlaybackCamera(camera, orbit as unknown as OrbitControls);
  playback.use(mode);
  const offMiddle = (place: Place) => {
    camera.updateMatrixWorld();
    const { x, y, z } = new Vector3(...place).project(camera);
    return z > 1 ? Number.POSITIVE_INFINITY : Math.max(Math.abs(x), Math.abs(y));
  };
  return { camera, offMiddle, playback };
}

function carAt(place: Place): Group {
  const car = new Group();
  car.position.set(...place);
  return car;
}

test.each<[string, Place, Place]>([
  ['on the floor, far away', [0, 17, -4000], [500, 93, 4000]],
  ['high above the other end', [0, 17, -4000], [0, 1900, 3000]],
  ['high above the car', [0, 17, 0], [200, 1900, 300]],
  ['right above the car', [0, 17, 0], [0, 1900, 0]],
  ['on the roof of the car', [0, 17, 0], [-10, 140, 0]],
  ['above a car in the air', [1000, 900, 0], [1300, 1800, 0]],
  ['below a car in the air', [1000, 1500, 0], [1900, 93, 0]],
  ['behind the car', [0, 17, 0], [-2000, 93, 100]],
])('every camera that follows a car has it and the ball in sight when the ball is %s', (_, car, ball) => {
  for (const mode of ['chase', 'ball', 'broadcast'] as const) {
    const { offMiddle, playback } = madeCamera(mode);
    playback.update(carAt(car), new Vector3(...ball), 0);
    expect(offMiddle(car), mode).toBeLessThan(0.95);
    expect(offMiddle(ball), mode).toBeLessThan(0.95);
  }
});

test('while its car is away, a camera waits where that was demolished and watches the ball', () => {
  const { camera, offMiddle, playback } = madeCamera('chase');
  playback.update(carAt([0, 17, 0]), new Vector3(1000, 93, 0), 0);
  const before = camera.position.clone();
  for (let picture = 0; picture < 100; picture++) playback.update(undefined, new Vector3(0, 93, 3000), 0.02);
  expect(camera.position.distanceTo(before)).toBeLessThan(1);
  expect(offMiddle([0, 93, 3000])).toBeLessThan(0.1);
  playback.update(carAt([0, 17, 4608]), new Vector3(0, 93, 3000), 0.02);
  expect(offMiddle([0, 17, 4608])).toBeLessThan(0.9);
  // Put back for a kickoff.
  playback.update(carAt([0, 17, -4608]), new Vector3(), 0.02);
  expect(camera.position.distanceTo(new Vector3(0, 17, -4608))).toBeLessThan(600);
});

test.each<[CameraId, string, Place, Place]>([
  ['ball', 'drives away from the ball', [0, 17, 0], [-46, 0, 0]],
  ['chase', 'falls backwards', [0, 1900, 0], [-40, -40, 0]],
])('the %s camera keeps up with a fast car that %s', (mode, _, from, step) => {
  const { offMiddle, playback } = madeCamera(mode);
  for (let picture = 0; picture < 40; picture++) {
    const car = from.map((start, axis) => start + picture * step[axis]) as Place;
    playback.update(carAt(car), new Vector3(1000, 93, 0), 0.02);
    expect(offMiddle(car)).toBeLessThan(0.95);
  }
});

test('the camera behind a car that falls from under a high ball stays above the floor', () => {
  const { camera, playback } = madeCamera('ball');
  for (let height = 700; height > 17; height -= 14) {
    playback.update(carAt([0, height, 0]), new Vector3(300, 1900, 0), 0.02);
    expect(camera.position.y).toBeGreaterThan(20);
  }
});

test('the ball camera goes round its car, and not over it, when the ball flies to the other side', () => {
  const { camera, playback } = madeCamera('ball');
  const direction = () => camera.getWorldDirection(new Vector3());
  playback.update(carAt([0, 17, 0]), new Vector3(1500, 200, 10), 0);
  for (let x = 1500; x > -1500; x -= 40) {
    const before = direction();
    playback.update(carAt([0, 17, 0]), new Vector3(x, 200, 10), 1 / 60);
    expect(before.angleTo(direction())).toBeLessThan(0.3);
  }
});

test('a camera behind a car keeps its direction while the car flips', () => {
  const { camera, playback } = madeCamera('chase');
  const car = carAt([0, 200, 0]);
  const direction = () => camera.getWorldDirection(new Vector3()).setY(0).normalize();
  playback.update(car, new Vector3(), 0);
  const before = direction();
  for (let angle = 0; angle < 2 * Math.PI; angle += 0.2) {
    car.rotation.z = angle;
    playback.update(car, new Vector3(), 0.02);
    expect(direction().dot(before)).toBeCloseTo(1);
  }
});

test('a free camera sees the field also when no other was there before it, and stays where the player leaves it', () => {
  const { camera, offMiddle, playback } = madeCamera('free');
  playback.update(undefined, new Vector3(), 0);
  for (const z of [-5120, 0, 5120]) expect(offMiddle([0, 0, z])).toBeLessThan(1);
  camera.position.set(0, 500, -3000);
  playback.cut();
  playback.update(undefined, new Vector3(), 0);
  expect(camera.position.toArray()).toEqual([0, 500, -3000]);
});
