import { appendFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import type { RecordedMatch } from '../../../game/recorded-match';
import { madeFolder } from '../../../shared/made-folder';
import { madeRecording } from './made-recording';
import { RecordedMatchStore } from './recorded-store';

let dir: string;
let store: RecordedMatchStore;
beforeEach(() => {
  dir = madeFolder();
  store = new RecordedMatchStore(join(dir, 'store'));
});

it('answers each match in its latest form, oldest first, past lines that hold none', async () => {
  expect(await store.all()).toEqual([]);
  store.append(madeRecording({ guid: 'abcdef01-2345', recordedAt: 300 }));
  store.append(madeRecording({ guid: 'FEDCBA98', recordedAt: 200 }));
  appendFileSync(store.file, '\n{"guid":"torn');
  const correction = { ...madeRecording({ guid: 'ABCDEF012345', recordedAt: 100 }), addedLater: true };
  store.append(correction);
  expect(await store.all()).toEqual([correction, madeRecording({ guid: 'FEDCBA98', recordedAt: 200 })]);
});

it('reads names without the marks that would turn a sentence around them', async () => {
  const match = madeRecording();
  const [player] = match.players;
  store.append({ ...match, players: [{ ...player, name: `\u202E${player.name}` }] });
  expect((await store.all())[0].players).toEqual([player]);
});

it.each<[string, object | null]>([
  ['not an object', null],
  ['guid', { guid: '--------' }],
  ['guid', { guid: 'ABCDEFG!' }],
  ['playlistId', { playlistId: undefined }],
  ['arena', { arena: 'x'.repeat(65) }],
  ['score', { score: [1, Number.NaN] }],
  ['winner', { winner: 2 }],
  ['overtime/duration', { durationSeconds: '300' }],
  ['forfeit', { forfeit: 1 }],
  ['localPrimaryId', { localPrimaryId: 7 }],
  ['players', { players: Array(9).fill(madeRecording().players[0]) }],
  ['player', { players: [null] }],
  ['player carTouches', { players: [{ ...madeRecording().players[0], carTouches: undefined }] }],
  ['goals/events', { events: null }],
])('refuses a match with a wrong "%s"', (what, fault) => {
  const match = fault && { ...madeRecording(), ...fault };
  expect(() => store.append(match as RecordedMatch)).toThrow(`invalid recorded match: ${what}`);
});
