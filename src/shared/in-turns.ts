// Long walks through a player's games that leave the app responsive.
import { setImmediate as nextTurn } from 'node:timers/promises';

/** A turn of the event loop that nobody notices, in ms. */
const TURN_MS = 10;

/** Goes through the items and gives way to the event loop whenever a turn has lasted long enough. */
export async function* inTurns<Item>(items: Iterable<Item>): AsyncGenerator<Item> {
  let turnEnds = 0;
  for (const item of items) {
    if (performance.now() >= turnEnds) {
      await nextTurn();
      turnEnds = performance.now() + TURN_MS;
    }
    yield item;
  }
}

/** Does work that can't be split up, alone in its turn. */
export async function inOwnTurn<Answer>(work: () => Answer): Promise<Answer> {
  await nextTurn();
  const answer = work();
  await nextTurn();
  return answer;
}
