import { expect, test } from 'vitest';
import { redrawKeepingFocus } from './keep-focus';

/** A region of named fields, of which a redraw makes new ones. */
function region(names: string[]) {
  const done: string[] = [];
  const fields = (labels: string[]) =>
    new Map(
      labels.map(name => [
        name,
        {
          disabled: name === 'locked',
          focus: () => done.push(`focus ${name}`),
          setSelectionRange: (start: number, end: number) => done.push(`select ${start}-${end}`),
        } as unknown as HTMLInputElement,
      ]),
    );
  let shown = fields([]);
  return {
    done,
    find: (key: string) => shown.get(key),
    fallback: () => ({ focus: () => done.push('focus the region') }) as unknown as HTMLElement,
    redraw: () => {
      shown = fields(names);
    },
  };
}

test.each([
  ['a text field keeps its caret', { key: 'name', start: 2, end: 5 }, ['focus name', 'select 2-5']],
  ['a control without text keeps the focus', { key: 'name', start: null, end: null }, ['focus name']],
  ['a control that is gone leaves it to the region', { key: 'old' }, ['focus the region']],
  ['so does one that was disabled', { key: 'locked' }, ['focus the region']],
  ['focus elsewhere stays there', undefined, []],
])('%s', (_, before, expected) => {
  const { done, redraw, ...doc } = region(['name', 'locked']);
  redrawKeepingFocus({ ...doc, activeKey: () => before }, redraw);
  expect(done).toEqual(expected);
});
