import { expect, it } from 'vitest';
import type { ReviewView } from '../../review/review-view';
import { cleanNote } from '../../review/safe-text';
import { nameParts, reviewBadge } from './review-words';
import { NoteDrafts, RowSaves } from './row-saves';

it('saves the first and the last of several quick answers, and nothing after a failure', () => {
  const saves = new RowSaves<string>();
  expect(['fake', 'neither', 'right'].map(answer => saves.start(answer))).toEqual([true, false, false]);
  expect(saves.finish(true)).toBe('right');
  expect(saves.start('fake')).toBe(false);
  expect(saves.finish(false)).toBeUndefined();
  expect(saves.start('fake')).toBe(true);
});

it('keeps a typed note until it is saved or typed back', () => {
  const drafts = new NoteDrafts();
  drafts.input('row', 'two wheels', 'old');
  expect(drafts.shown('row', 'old')).toBe('two wheels');
  drafts.input('row', 'old', 'old');
  expect(drafts.shown('row', 'newer')).toBe('newer');
});

it.each([
  ['two\u200Fwheels ', 'two wheels'],
  [`${'a'.repeat(279)}😀`, 'a'.repeat(279)],
  [' \n ', ''],
])('makes a note of %j that can be saved', (typed, note) => {
  expect(cleanNote(typed)).toBe(note);
});

it('finds the names of players in a claim, also one within another', () => {
  const parts = nameParts('Rin Sol beat Rin', ['Rin', 'Rin Sol', '']);
  expect(parts.map(({ isName, text }) => (isName ? `<${text}>` : text)).join('')).toBe(
    '<Rin Sol> beat <Rin>',
  );
});

it.each([
  [{}, { hidden: true, title: 'Check moments' }],
  [
    { problems: ['odd'] },
    { hidden: false, attention: true, title: "Check moments: some review files couldn't be read" },
  ],
  [
    { sets: [{}], open: 1 },
    { hidden: false, count: '1', title: 'Check moments: 1 moment to check' },
  ],
  [
    { sets: [{}], open: 1234 },
    { count: '1234', title: 'Check moments: 1,234 moments to check' },
  ],
])('shows in the sidebar what is left to do: %j', (view, badge) => {
  const made = { sets: [], problems: [], open: 0, ...view } as unknown as ReviewView;
  expect(reviewBadge(made)).toMatchObject(badge);
});
