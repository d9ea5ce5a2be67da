// Who had which part in the goals of the open match: a table for each side, with everything that counted.
import type {
  MatchAccountabilityView,
  PlayerAccountabilityView,
  TeamAccountabilityView,
} from '../../views/accountability';
import type { AccountabilityEventView } from '../../views/accountability-events';
import { button, h, minorFold } from '../dom';
import { headRow, namedRow, scrollingTable } from '../table-rows';
import { whoTag } from './synopsis-card';

const ABOUT =
  'Every player in the match: mistakes, their share of the blame for the goals their team conceded and of the credit for its goals and saves, and a 0–100 rating. Contributing factors, never the sole cause.';
const COLUMNS = ['Player', 'Rating', 'Mistakes', 'Blame', 'Credit', ''];
const GOOD_RATING = 65;
const BAD_RATING = 40;
const KIND_WORDS = { mistake: 'Mistake', blame: 'Blame', credit: 'Credit' };

export function accountabilityParts(view: MatchAccountabilityView): HTMLElement[] {
  if (!view.scored) return [h('p', 'soft', view.message)];
  return [h('p', 'small soft', ABOUT), ...view.teams.flatMap(teamParts), methodFold(view.method)];
}

export function methodFold(method: readonly string[]): HTMLElement {
  return minorFold('How this is scored', ...method.map(paragraph => h('p', undefined, paragraph)));
}

function teamParts({ label, players, team }: TeamAccountabilityView): HTMLElement[] {
  const head = headRow(COLUMNS);
  head.cells[2].className = 'text';
  return [h('h4', `edge t${team}`, label), scrollingTable('players', head, players.flatMap(playerRows))];
}

/** The player's row, and one with the events to open. */
function playerRows(player: PlayerAccountabilityView): HTMLElement[] {
  const { blame, credit, events, mistakes, mistakesLedToGoal, name, rating, who } = player;
  const tone = rating >= GOOD_RATING ? 'good' : rating < BAD_RATING ? 'bad' : undefined;
  const led = mistakesLedToGoal > 0 ? ` (${mistakesLedToGoal} contributed to a goal against)` : '';
  const opened = h('tr');
  opened.hidden = true;
  const toggle = button('link small', `${events.length} event${events.length === 1 ? '' : 's'}`, () => {
    opened.hidden = !opened.hidden;
    toggle.ariaExpanded = String(!opened.hidden);
  });
  toggle.ariaExpanded = 'false';
  const row = namedRow(
    [whoTag(who), ` ${name}`],
    [h('span', tone, String(rating)), `${mistakes}${led}`, blame, credit, events.length > 0 ? toggle : ''],
  );
  row.cells[2].className = 'text';
  if (who === 'You') row.className = 'me';
  const cell = h('td');
  cell.colSpan = COLUMNS.length;
  const list = h('ul', 'lines part-events');
  list.append(...events.map(eventRow));
  cell.append(list);
  opened.append(cell);
  return [row, opened];
}

function eventRow({ kind, ledToGoal, points, text, when }: AccountabilityEventView): HTMLElement {
  const row = h('li', ledToGoal ? `${kind} led` : kind);
  row.append(
    h('time', undefined, when),
    h('b', undefined, KIND_WORDS[kind]),
    h('span', undefined, text),
    h('span', 'faint', points),
  );
  return row;
}
