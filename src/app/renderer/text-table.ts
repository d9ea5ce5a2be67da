// What a chart shows, as a table to open.
import type { TextTable } from '../answers/text-table';
import { h, minorFold } from './dom';

export function tableView(table: TextTable, title = 'Table view', cell = plainCell): HTMLDetailsElement {
  const box = h('div', 'scroll');
  const grid = h('table');
  if (table.caption) grid.createCaption().append(h('span', 'sr', table.caption));
  const head = h('tr');
  head.append(...table.head.map((name, index) => h('th', index > 0 ? 'text' : undefined, name)));
  grid.createTHead().append(head);
  grid.createTBody().append(
    ...table.rows.map(([name, ...values]) => {
      const row = h('tr');
      const header = h('th', undefined, name);
      header.scope = 'row';
      row.append(header, ...values.map((value, index) => cell(value, index + 1)));
      return row;
    }),
  );
  box.append(grid);
  return minorFold(title, box);
}

function plainCell(value: string, _column: number): HTMLElement {
  return h('td', 'text', value);
}
