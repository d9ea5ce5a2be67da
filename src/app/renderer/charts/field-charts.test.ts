import { expect, test } from 'vitest';
import { fieldPoint, fieldTurn } from './field-charts';

/** Where a car looks in the drawing, whose y grows downward. */
function looks(headingDegrees: number): [x: number, y: number] {
  const turn = (fieldTurn(headingDegrees) * Math.PI) / 180;
  // Adding 0 makes a plain 0 of -0.
  return [Math.round(Math.cos(turn)) + 0, Math.round(Math.sin(turn)) + 0];
}

/** The way from the middle of the field to a place on it. */
function way(x: number, y: number): [x: number, y: number] {
  const [middle, place] = [fieldPoint(0, 0), fieldPoint(x, y)];
  return [Math.sign(place[0] - middle[0]), Math.sign(place[1] - middle[1])];
}

test('a car in the drawing looks where it drives, and turns right when it steers right', () => {
  // Headings in the game: 0 is +x, 90 is +y, toward the opponents' goal.
  expect(looks(0)).toEqual(way(1000, 0));
  expect(looks(90)).toEqual(way(0, 1000));
  expect(looks(90)).toEqual([0, -1]);
  // In the game steering right turns a car from +y to -x.
  expect(looks(180)).toEqual([1, 0]);
});

test('the own goal is at the bottom, and nothing is drawn outside the lines', () => {
  expect(fieldPoint(0, -5120)).toEqual([82, 197]);
  expect(fieldPoint(-9999, 9999)).toEqual([156, 8]);
});
