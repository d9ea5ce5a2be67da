import { expect, it } from 'vitest';
import { madeTrack } from '../../analysis/match/made-track';
import { madeGame } from '../../analysis/reports/made-games';
import { momentClip } from './moment-clip';

const track = madeTrack({
  players: [{ team: 0 }, { team: 1, x: t => (t < 10.5 ? 100 : 0), y: -2000, alive: t => t < 10.5 }],
  events: [
    { kind: 'big-pad', t: 10.1, player: 0, team: 0 },
    { kind: 'demo', t: 10.5, player: 0, victim: 1, team: 0 },
    { kind: 'goal', t: 12, player: 0, team: 0 },
  ],
});
track.cars[1].yaw.fill(3);
const players = [
  { team: 0, key: 'a', name: 'Ann' },
  { team: 1, key: 'b', name: 'Bo' },
] as const;
const match = madeGame({ mePlayer: 1, meTeam: 1, players: [...players] });

it('shows a moment with the own goal at the bottom', () => {
  const { events, frames, players } = momentClip(track, match, { startT: 10, endT: 11 });
  expect(players.map(({ isMe }) => isMe)).toEqual([false, true]);
  expect(frames).toHaveLength(16);
  // The car drives towards -x in the replay, and so towards x here: 90 degrees from up.
  expect(frames[0].cars[1]).toEqual({ player: 'b', x: -100, y: 2000, yaw: -4.571, boost: 50 });
  expect(frames.findIndex(({ cars }) => cars[1].demolished)).toBe(8);
  expect(frames[15].cars[1]).toMatchObject({ x: -100, y: 2000 });
  expect(events).toEqual([{ t: 10.5, kind: 'demo', label: 'Demo · Ann · on You' }]);
});

it.each([
  [0, 45, 30, 451],
  [55, 70, 60, 76],
])('keeps a stretch from %i to %i s within the match and half a minute', (startT, endT, end, count) => {
  const clip = momentClip(track, match, { startT, endT });
  expect([clip.endT, clip.frames.length]).toEqual([end, count]);
});
