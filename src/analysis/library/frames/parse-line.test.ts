import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { ParseLine } from './parse-line';

/** Lets players ask for matches, and each match end when the test says so. */
function watchedLine() {
  const line = new ParseLine();
  const events: string[] = [];
  const ends = new Map<string, () => void>();
  const ask = (match: string, page?: string) => {
    const parse = line.run(async () => {
      events.push(`${match} begins`);
      await new Promise<void>(end => ends.set(match, end));
      events.push(`${match} ends`);
    }, page);
    return parse.catch(error => void events.push(`${match}: ${error.code}`));
  };
  const end = (match: string) => {
    ends.get(match)!();
    return nextTurn();
  };
  return { ask, end, events };
}

it('runs one, lets three wait, and turns the oldest away for a fifth', async () => {
  const { ask, end, events } = watchedLine();
  for (const match of ['a', 'b', 'c', 'd', 'e']) ask(match);
  await nextTurn();
  for (const match of ['a', 'c', 'd', 'e']) await end(match);
  expect(events).toEqual([
    'a begins',
    'b: busy',
    ...['a ends', 'c begins', 'c ends', 'd begins', 'd ends', 'e begins', 'e ends'],
  ]);
});

it('lets nobody slip in between one and the next', async () => {
  const { ask, end, events } = watchedLine();
  ask('a').then(() => ask('late'));
  ask('b');
  await end('a');
  expect(events).toEqual(['a begins', 'a ends', 'b begins']);
  await end('b');
  expect(events.slice(3)).toEqual(['b ends', 'late begins']);
});

it('turns away what a page still waits for when it asks for another match', async () => {
  const { ask, end, events } = watchedLine();
  ask('a', 'synopsis');
  ask('b', 'synopsis');
  ask('clip');
  ask('c', 'synopsis');
  for (const match of ['a', 'clip', 'c']) await end(match);
  expect(events.filter(event => !event.endsWith('ends'))).toEqual([
    'a begins',
    'b: busy',
    'clip begins',
    'c begins',
  ]);
});
