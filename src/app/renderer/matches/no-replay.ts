// The open match when it has no replay: its scoreboard, goals and facts, as far as they are known.
import type { NoReplayView, RecordedGoalView, RecordedSide } from '../../answers/no-replay';
import { h } from '../dom';
import { headRow, namedRow, scrollingTable } from '../table-rows';

export function noReplayParts({
  badge,
  facts,
  goals = [],
  note,
  scoreboard = [],
}: NoReplayView): HTMLElement[] {
  const source = h('div');
  source.append(h('span', 'tag', badge));
  const parts: HTMLElement[] = [source, ...scoreboard.map(sideTable)];
  if (goals.length > 0) {
    const section = h('div');
    const rows = h('ul', 'goals lines');
    rows.append(...goals.map(goalRow));
    section.append(h('h2', undefined, 'Goals'), rows);
    parts.push(section);
  }
  const known = h('ul', 'small soft');
  known.append(...facts.map(fact => h('li', undefined, fact)));
  return [...parts, known, h('p', 'note', note)];
}

function sideTable({ label, players, score, team }: RecordedSide): HTMLElement {
  const head = headRow([`${label} · `, 'Score', 'G', 'A', 'Sv', 'Sh', 'Demos']);
  head.cells[0].className = `edge t${team}`;
  head.cells[0].append(h('b', undefined, String(score)));
  const rows = players.map(({ assists, demos, goals, isMe, name, saves, score, shots }) => {
    const counts = [score, goals, assists, saves, shots, demos].map(String);
    const row = namedRow([isMe ? `${name} (you)` : name], counts);
    if (isMe) row.className = 'me';
    return row;
  });
  return scrollingTable('board', head, rows);
}

function goalRow({ forYou, text, when }: RecordedGoalView): HTMLElement {
  const row = h('li', forYou === null ? undefined : forYou ? 'for' : 'against');
  const line = h('div', 'timed');
  const what = forYou === false ? 'Conceded' : 'Goal';
  line.append(h('time', undefined, when), h('b', undefined, `${what}: ${text}`));
  row.append(line);
  return row;
}
