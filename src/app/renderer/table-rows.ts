// The rows of a table, where the first cell names its row.
import { h } from './dom';

export function headRow(names: readonly (string | Node)[]): HTMLTableRowElement {
  const row = h('tr');
  row.append(
    ...names.map(name => {
      const cell = h('th');
      cell.scope = 'col';
      cell.append(name);
      return cell;
    }),
  );
  return row;
}

export function namedRow(
  name: readonly (string | Node)[],
  values: readonly (string | Node)[],
): HTMLTableRowElement {
  const row = h('tr');
  const header = h('th');
  header.scope = 'row';
  header.append(...name);
  row.append(
    header,
    ...values.map(value => {
      const cell = h('td');
      cell.append(value);
      return cell;
    }),
  );
  return row;
}

/** Scrolls sideways where there is no room for it. */
export function scrollingTable(
  className: string,
  head: HTMLTableRowElement,
  rows: readonly HTMLElement[],
): HTMLElement {
  const table = h('table', className);
  table.createTHead().append(head);
  table.createTBody().append(...rows);
  const box = h('div', 'scroll');
  box.append(table);
  return box;
}
