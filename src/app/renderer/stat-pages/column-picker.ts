// The columns of a statistics table to choose from: a group of them at a time, or one by one.
import type { StatColumnView } from '../../answers/stat-columns';
import { button, h, icon, press } from '../dom';
import { closePopovers, popoverButton } from '../shell/popovers';
import type { ArrangedColumns, ColumnView } from './arrange-columns';
import { columnUnit } from './column-unit';

export interface ColumnPicker {
  /** Stands beside the table's heading. */
  tools: HTMLElement[];
  chips: HTMLElement;
  mark(columns: ArrangedColumns): void;
}

export function createColumnPicker(
  columns: readonly StatColumnView[],
  { essentials, groups, total }: ArrangedColumns,
  pick: (view: ColumnView) => void,
): ColumnPicker {
  const count = h('span', 'small soft');
  const views: [title: string, columns: number, view: ColumnView][] = [
    ['Essentials', essentials, 'essentials'],
    ...groups.map(({ indexes, title }): (typeof views)[number] => [title, indexes.length, { group: title }]),
    ['All columns', total, 'all'],
  ];
  const chipButtons = views.map(([title, size, view]) => {
    const chip = button('', `${title} `, () => pick(view));
    chip.append(h('span', 'faint', String(size)));
    return { chip, view };
  });
  const ownPick = h('span', 'on', 'Your pick');
  const chips = h('div', 'chips');
  chips.role = 'group';
  chips.ariaLabel = 'Column groups';
  chips.append(...chipButtons.map(({ chip }) => chip), ownPick);

  const boxes = groups
    .flatMap(({ indexes }) => indexes)
    .map(index => ({ index, box: columnBox(columns[index]) }));
  const chooser = h('div', 'chooser');
  const head = h('div', 'row');
  const reset = button('link small push', 'Reset', () => {
    pick('essentials');
    closePopovers();
  });
  head.append(h('h3', undefined, 'Columns'), reset);
  const fields = h('div', 'chooser-groups');
  fields.append(
    ...groups.map(({ indexes, title }) => {
      const field = h('fieldset');
      field.append(h('legend', undefined, title));
      for (const { box, index } of boxes) if (indexes.includes(index)) field.append(box.label);
      return field;
    }),
  );
  fields.addEventListener('change', () => {
    const ticked = boxes.filter(({ box }) => box.input.checked);
    pick({ keys: ticked.map(({ index }) => columns[index].key) });
  });
  chooser.append(head, fields);
  const opener = button('control', 'Columns');
  opener.prepend(icon('columns'));
  const anchor = popoverButton(opener, chooser, 'Columns');
  anchor.classList.add('push');

  return {
    tools: [count, anchor],
    chips,
    mark({ order, view }) {
      count.textContent = `${order.length} of ${total} columns`;
      for (const { chip, view: offered } of chipButtons) {
        press(chip, JSON.stringify(offered) === JSON.stringify(view));
      }
      ownPick.hidden = typeof view === 'string' || 'group' in view;
      for (const { box, index } of boxes) box.input.checked = order.includes(index);
    },
  };
}

function columnBox(column: StatColumnView) {
  const { help, label: name } = column;
  const unit = columnUnit(column);
  const label = h('label', 'check');
  label.title = help;
  const input = h('input');
  input.type = 'checkbox';
  const text = h('span', undefined, name);
  if (unit) text.append(' ', h('small', undefined, unit));
  label.append(input, text);
  return { label, input };
}
