import { expect, test } from 'vitest';
import { charsetOf, idForm, ShapeTally } from './shape-tally';

test('what the game sent is told by its form alone', () => {
  const tally = new ShapeTally('fallback');
  tally.observe('UpdateState', {
    MatchGuid: 'AB12',
    Game: { PlaylistId: 11 },
    Players: [{ PrimaryId: `Epic|${'a1'.repeat(16)}|0` }, { PrimaryId: 'Secret' }, null],
  });
  tally.observe('Über-Event!', { MatchGuid: null });
  tally.observe('UpdateState', { Game: { PlaylistId: 'secret' } });
  for (let n = 0; n < 100; n++) tally.observe(`Event${n}`, {});
  const { events, matchGuid, playlistIds, primaryId } = tally.snapshot();
  expect(events).toMatchObject({ UpdateState: 2, berEvent: 1, Event61: 1, '(other)': 38 });
  expect(matchGuid).toEqual({
    lengths: { 4: 1, 'type:object': 1 },
    charsets: { 'hex-upper': 1, empty: 1 },
  });
  expect(playlistIds).toEqual({ 11: 1, 'type:string': 1 });
  expect(primaryId).toEqual({ 'Epic|32:hex-lower|n': 1, 'bare:6:alnum': 1, missing: 1 });
});

test.each([
  ['0123', 'digits'],
  ['01ab', 'hex-lower'],
  ['aB', 'hex-mixed'],
  ['a-B1', 'hex+dash'],
  ['x-1', 'alnum+dash'],
  ['a b', 'other'],
])('%s is made of "%s"', (text, name) => {
  expect(charsetOf(text)).toBe(name);
});

test.each([
  [undefined, 'missing'],
  [null, 'type:object'],
  ['|7|a|1|b|2', 'none|1:digits|x|n|x'],
])('the account %s has the form "%s"', (id, form) => {
  expect(idForm(id)).toBe(form);
});
