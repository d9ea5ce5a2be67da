import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GameMonitor } from './game-monitor';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watched() {
  const game = { pids: [] as number[], looks: 0, broken: false };
  const notes: string[] = [];
  const changes: string[] = [];
  const monitor = new GameMonitor({
    async findGame() {
      game.looks++;
      if (game.broken) throw new Error('tasklist.exe timed out');
      return game.pids;
    },
    note: text => void notes.push(text),
  });
  monitor.onChange(activity => void changes.push(activity));
  return { game, monitor, notes, changes };
}

test('the game is followed from its start to its end, a match above all', async () => {
  const { game, monitor, changes } = watched();
  monitor.start();
  monitor.start();
  game.pids = [4242];
  await vi.advanceTimersByTimeAsync(15_000);
  expect(game.looks).toBe(2);
  monitor.setInMatch(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(game.looks).toBe(2);
  game.pids = [];
  await monitor.poll();
  expect(monitor.state).toBe('in-match');
  monitor.setInMatch(false);
  monitor.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(game.looks).toBe(3);
  expect(changes).toEqual(['running', 'in-match', 'not-running']);
});

test('what the recorder has just seen saves a look, but never for who asks by themselves', async () => {
  const { game, monitor } = watched();
  monitor.start();
  await vi.advanceTimersByTimeAsync(10_000);
  monitor.report(true);
  expect(monitor.state).toBe('running');
  await vi.advanceTimersByTimeAsync(5_000);
  expect(game.looks).toBe(1);
  await Promise.all([monitor.poll(), monitor.poll()]);
  expect([game.looks, monitor.state]).toEqual([2, 'not-running']);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(game.looks).toBe(3);
  monitor.stop();
});

test('a failure is told once until a look succeeds, and nobody mistakes it for a closed game', async () => {
  const { game, monitor, notes } = watched();
  game.broken = true;
  for (let look = 0; look < 3; look++) await monitor.poll();
  expect([monitor.state, monitor.checkFailed]).toEqual(['not-running', true]);
  expect(notes).toEqual([
    "Couldn't check whether Rocket League is running (tasklist.exe timed out); analysis runs at full speed until it can.",
  ]);
  monitor.report(false);
  expect(monitor.checkFailed).toBe(false);
  await monitor.poll();
  expect(notes).toHaveLength(2);
});
