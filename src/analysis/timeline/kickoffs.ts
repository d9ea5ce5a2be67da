// The kickoffs of a match: when the cars could start, when the ball was hit, and who went for it.
import { groundDistance } from './body-math';
import type { MatchTimeline } from './timeline';

export interface Kickoff {
  /** The frame in which the cars may start. */
  go: number;
  /** The frame of the first touch. */
  touch: number;
  /** Each team's nearest car to the ball at the first touch. */
  takers: number[];
}

/** Those that somebody takes. When nobody does, the game goes on after some seconds; the next touch is the first. */
export function kickoffs(timeline: MatchTimeline): Kickoff[] {
  const { frameCount, live, kickoff, touches } = timeline;
  const found: Kickoff[] = [];
  for (let go = 0; go < frameCount; go++) {
    if (!kickoff[go] || kickoff[go - 1]) continue;
    const touch = touches.find(({ frame }) => frame >= go)?.frame;
    if (touch === undefined) break;
    // Play must not have stopped before it.
    if (!live.subarray(go, touch).includes(0)) found.push({ go, touch, takers: takersAt(timeline, touch) });
  }
  return found;
}

function takersAt({ players, ball }: MatchTimeline, frame: number): number[] {
  const nearest = [...players.keys()]
    .filter(player => players[player].present[frame])
    .sort((a, b) => groundDistance(players[a], ball, frame) - groundDistance(players[b], ball, frame));
  const takers = [0, 1].map(team => nearest.find(player => players[player].team === team));
  return takers.filter(taker => taker !== undefined);
}
