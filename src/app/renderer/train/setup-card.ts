// A moment to rebuild in the game's training editor: its values, a sketch, and what a shot can't hold.
import type { SetupCard, SetupRow } from '../../../analysis/coaching/setups/setup-card';
import { setupSketch } from '../charts/field-charts';
import { h } from '../dom';
import { tableView } from '../text-table';

/** `id` names the panel that the card lies in. */
export function setupCardBlock(id: string, card: SetupCard): HTMLElement {
  const { airNote, directionNote, intro, notes, rows, sideNote, sketch, sketchText, title, unitsNote } = card;
  const box = h('section', 'setup');
  const heading = h('h4', undefined, title);
  heading.id = `${id}-head`;
  box.setAttribute('aria-labelledby', heading.id);
  const figure = h('figure');
  figure.append(setupSketch(sketch), h('figcaption', undefined, sketchText));
  const table = {
    caption: card.tableCaption,
    head: [],
    rows: rows.map(({ label, value }) => [label, value]),
  };
  box.append(
    ...[heading, h('p', undefined, intro), h('p', 'faint', unitsNote)],
    ...(airNote ? [h('p', 'strong', airNote)] : []),
    ...[valueList(rows), tableView(table, card.tableSummary)],
    ...[h('p', 'faint', directionNote), h('p', 'faint', sideNote), figure],
    ...cannotHold(card.cannotTitle, card.cannot, card.cannotNone),
    ...notes.map(note => h('p', 'faint', note)),
  );
  return box;
}

export function valueList(rows: readonly SetupRow[]): HTMLElement {
  const list = h('dl', 'values');
  for (const { label, value } of rows) {
    const row = h('div');
    row.append(h('dt', undefined, label), h('dd', undefined, value));
    list.append(row);
  }
  return list;
}

export function cannotHold(title: string, cannot: readonly string[], none = ''): HTMLElement[] {
  const list = h('ul');
  list.append(...cannot.map(reason => h('li', undefined, reason)));
  return [h('p', 'strong', title), cannot.length > 0 ? list : h('p', undefined, none)];
}
