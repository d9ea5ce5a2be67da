import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AnalysisStatus } from '../../answers/analysis-status';
import { ScanFollower } from './scan-follower';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', { hidden: false });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a page follows a scan now and then, however often that tells of more, and once at its end', () => {
  const status = (changes: number): AnalysisStatus => ({
    folder: '/Demos',
    total: 100,
    done: changes,
    changes,
    analyzed: changes,
    failed: 0,
    running: true,
  });
  const refresh = vi.fn(() => {
    follower.asked();
    follower.answered(latest);
  });
  const follower = new ScanFollower(refresh);
  let latest = status(0);
  for (let changes = 1; changes <= 20; changes++) {
    latest = status(changes);
    follower.take(latest);
    vi.advanceTimersByTime(500);
  }
  // The first match at once, then every 4 s.
  expect(refresh).toHaveBeenCalledTimes(3);
  expect(follower.take({ ...latest, running: false })).toBe(true);
  vi.runAllTimers();
  expect(refresh).toHaveBeenCalledTimes(4);
});
