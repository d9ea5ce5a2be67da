import { expect, test } from 'vitest';
import { madeMoment, madeSet } from './made-review';
import { parseReviewSet } from './review-set';

test('a set with everything that a set can have is read', () => {
  const detector = { label: 'fake-v2', confidence: 0.5, induced: 0 };
  const moment = { ref: 7, matchId: 'M_1', matchGuid: 'ab'.repeat(16), date: '2026-01-31 18:30', detector };
  const set = madeSet({
    question: 'Was it a fake?',
    moments: [madeMoment({ ...moment, detail: 'Left post' })],
  });
  expect(parseReviewSet(JSON.stringify(set), 'fakes')).toEqual(set);
});

const withMoment = (changes: object) => madeSet({ moments: [madeMoment({ id: 'm0' }), madeMoment(changes)] });

test.each([
  ['not JSON', "it isn't valid JSON"],
  [[], "the file isn't an object"],
  [madeSet({ script: 'x' }), "the file has a field this version doesn't know"],
  [madeSet({ title: undefined }), 'the file is missing its title'],
  [madeSet({ version: 2 }), "it isn't a review set this version can read"],
  [madeSet({ id: 'others' }), "its id doesn't match its file name"],
  [
    madeSet({ verdicts: ['fake', 'fake'] }),
    'its verdicts must be two to six different ones from the fixed list',
  ],
  [
    madeSet({ verdicts: ['fake', 'toString'] }),
    'its verdicts must be two to six different ones from the fixed list',
  ],
  [madeSet({ moments: [] }), 'it must have 1 to 500 moments'],
  [madeSet({ moments: [madeMoment(), madeMoment()] }), 'two moments have the same id'],
  [madeSet({ title: 'Fakes \u202Egnp' }), "its title isn't valid"],
  [madeSet({ question: 'half \uD800' }), "its question isn't valid"],
  [withMoment({ extra: 1 }), "moment 2 has a field this version doesn't know"],
  [withMoment({ clock: undefined }), 'moment 2 is missing its clock'],
  [withMoment({ clock: '4:61' }), "moment 2: its clock isn't valid"],
  [withMoment({ replaySeconds: 10801 }), "moment 2: its time isn't valid"],
  [withMoment({ replay: '../../a.replay' }), "moment 2: its replay isn't valid"],
  [withMoment({ players: ['Rin', 'a\nb'] }), "moment 2: a player name isn't valid"],
  [withMoment({ matchGuid: null }), "moment 2: its MatchGUID isn't valid"],
  [
    withMoment({ detector: { label: 'x', score: 1 } }),
    "moment 2: its detector call has a field this version doesn't know",
  ],
  [
    withMoment({ detector: { label: 'x', confidence: 2 } }),
    "moment 2: its detector call: its confidence isn't valid",
  ],
])('%j is refused', (file, reason) => {
  const text = typeof file === 'string' ? file : JSON.stringify(file);
  expect(() => parseReviewSet(text, 'fakes')).toThrow(new Error(reason));
});

test('no set can take the place of the verdicts', () => {
  expect(() => parseReviewSet(JSON.stringify(madeSet({ id: 'verdicts' })), 'verdicts')).toThrow(
    "its id doesn't",
  );
});
