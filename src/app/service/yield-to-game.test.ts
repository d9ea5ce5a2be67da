import os from 'node:os';
import { expect, test } from 'vitest';
import { type GameActivitySource, YieldToGame } from './yield-to-game';

function madeGame() {
  const listeners = new Set<() => void>();
  let state: GameActivitySource['state'] = 'not-running';
  return {
    get state() {
      return state;
    },
    onChange(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    turn(next: GameActivitySource['state']) {
      state = next;
      for (const listener of listeners) listener();
    },
  };
}

test('a scan gives way to the game, and the computer goes back to normal after it', () => {
  const game = madeGame();
  let priority = 0;
  const setPriority = (value: number) => {
    priority = value;
  };
  const scan = new YieldToGame(game, { get: () => priority, set: setPriority });
  const told: unknown[] = [];
  scan.onChange(() => void told.push(scan.yielding));

  game.turn('running');
  expect([told, priority]).toEqual([[], 0]);
  scan.setScanning(true);
  expect([scan.yielding, scan.control!.limit(), priority]).toEqual([
    'slow',
    1,
    os.constants.priority.PRIORITY_BELOW_NORMAL,
  ]);
  game.turn('in-match');
  expect(scan.control!.limit()).toBe(0);
  game.turn('not-running');
  expect([scan.control!.limit(), priority]).toEqual([Number.POSITIVE_INFINITY, 0]);
  expect(told).toEqual(['paused', undefined]);

  game.turn('in-match');
  scan.setScanning(false);
  expect([scan.yielding, priority]).toEqual([undefined, 0]);
});
