import { expect, test, vi } from 'vitest';
import { FrameRate } from './frame-rate';

/** So many pictures a second, for some seconds. */
function draw(rate: FrameRate, fps: number, seconds: number): void {
  for (let picture = 0; picture < fps * seconds; picture++) rate.add(1 / fps);
}

test('counts the pictures of a slow machine as they come, and gives up bloom after 3 seconds of them', () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  const rate = new FrameRate();
  draw(rate, 60, 5);
  draw(rate, 4, 2);
  expect([Math.round(rate.fps), rate.bloom]).toEqual([11, true]);
  draw(rate, 60, 5);
  expect([Math.round(rate.fps), rate.bloom]).toEqual([60, true]);
  draw(rate, 4, 5);
  expect([Math.round(rate.fps), rate.bloom]).toEqual([4, false]);
});
