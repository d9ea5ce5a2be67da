// Who had which part in the goals of the open match: a table for each side, with everything that counted.
import { counted } from '../../../shared/wording';
import type {
  MatchAccountabilityView,
  PlayerAccountabilityView,
  TeamAccountabilityView,
} from '../../answers/accountability';
import type { AccountabilityEventView } from '../../answers/accountability-events';
import type { WatchWindow } from '../../answers/attempts';
import { button, h, minorFold } from '../dom';
import { headRow, namedRow, scrollingTable } from '../table-rows';
import { watchButton } from '../watch-button';
import { whoTag } from './synopsis-card';

const ABOUT =
  'Every player in the match: mistakes, their share of the blame for the goals their team conceded and of the credit for its goals and saves, and a 0–100 rating. Contributing factors, never the sole cause.';
const COLUMNS = ['Player', 'Rating', 'Mistakes', 'Blame', 'Credit', ''];
const GOOD_RATING = 65;
const BAD_RATING = 40;
const KIND_WORDS = { mistake: 'Mistake', blame: 'Blame', credit: 'Credit' };

type Watch = (moment: WatchWindow) => void;

export function accountabilityTables(view: MatchAccountabilityView, watch: Watch): HTMLElement {
  const box = h('div', 'fold-body');
  if (view.scored) {
    const teams = view.teams.flatMap(team => teamParts(team, watch));
    box.append(h('p', 'small soft', ABOUT), ...teams, methodFold(view.method));
  } else {
    box.append(h('p', 'soft', view.message));
  }
  return box;
}

export function methodFold(method: readonly string[]): HTMLElement {
  return minorFold('How this is scored', ...method.map(paragraph => h('p', undefined, paragraph)));
}

function teamParts({ label, players, team }: TeamAccountabilityView, watch: Watch): HTMLElement[] {
  const head = headRow(COLUMNS);
  head.cells[2].className = 'text';
  return [
    h('h4', `edge t${team}`, label),
    scrollingTable(
      'players',
      head,
      players.flatMap(player => playerRows(player, watch)),
    ),
  ];
}

/** The player's row, and one with the events to open. */
function playerRows(player: PlayerAccountabilityView, watch: Watch): HTMLElement[] {
  const { blame, credit, events, mistakes, mistakesLedToGoal, name, rating, who } = player;
  const tone = rating >= GOOD_RATING ? 'good' : rating < BAD_RATING ? 'bad' : undefined;
  const led = mistakesLedToGoal > 0 ? ` (${mistakesLedToGoal} contributed to a goal against)` : '';
  const opened = h('tr');
  opened.hidden = true;
  const toggle = button('link small', counted(events.length, 'event'), () => {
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
  list.append(...events.map(event => eventRow(event, watch)));
  cell.append(list);
  opened.append(cell);
  return [row, opened];
}

function eventRow(event: AccountabilityEventView, watch: Watch): HTMLElement {
  const { kind, ledToGoal, points, text, watch: moment, when } = event;
  const row = h('li', ledToGoal ? `${kind} led` : kind);
  row.append(
    h('time', undefined, when),
    h('b', undefined, KIND_WORDS[kind]),
    h('span', undefined, text),
    h('span', 'faint', points),
    watchButton(moment.title, () => watch(moment)),
  );
  return row;
}
