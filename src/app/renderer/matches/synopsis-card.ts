// Why the open match was won or lost: what to work on, every goal with what led to it, and the other key moments.
import type { GoalItem, MomentItem, SynopsisView } from '../../views/synopsis';
import { bifCard } from '../coaching/bif-card';
import { fold, h } from '../dom';

export function synopsisParts({ bif, caveat, goals, moments, workOn }: SynopsisView): HTMLElement[] {
  const parts: HTMLElement[] = [];
  if (bif) {
    const headline = h('div', `bif ${bif.status}`);
    headline.role = 'group';
    headline.ariaLabel = `Ball in front (BIF): ${bif.statusText}`;
    headline.append(...bifCard(bif));
    parts.push(headline);
  }
  if (workOn.length > 0) parts.push(workOnList(workOn));
  const more = h('div', 'lines');
  if (goals.length > 0) {
    const own = goals.filter(({ forYou }) => forYou).length;
    const told = `${own} for, ${goals.length - own} against, each with what led to it`;
    more.append(fold('Goals', String(goals.length), told, [list(goals.map(goalRow))]));
  }
  if (moments.length > 0) {
    const told = 'demos, double commits, saves and other turning points';
    more.append(fold('Key moments', String(moments.length), told, [list(moments.map(momentRow))]));
  }
  more.append(h('p', 'small faint caveat', caveat));
  return [...parts, more];
}

function workOnList(items: SynopsisView['workOn']): HTMLElement {
  const section = h('section', 'work');
  const rows = h('ul', 'lines');
  rows.append(
    ...items.map(({ detail, text }) => {
      const row = h('li');
      const line = h('div', 'row');
      line.append(h('b', undefined, text));
      row.append(line, h('p', 'small soft', detail));
      return row;
    }),
  );
  section.append(h('h2', undefined, 'Work on this'), rows);
  return section;
}

function list(rows: readonly HTMLElement[]): HTMLElement {
  const box = h('ul', 'goals lines');
  box.append(...rows);
  return box;
}

function goalRow({ factors, forYou, scorer, summary, when }: GoalItem): HTMLElement {
  const row = h('li', forYou ? 'for' : 'against');
  const line = h('div', 'moment');
  line.append(h('time', undefined, when), h('b', undefined, `${forYou ? 'Goal' : 'Conceded'}: ${scorer}`));
  row.append(line);
  if (summary) row.append(h('p', 'small soft', summary));
  if (factors.length > 0) {
    const causes = h('ul', 'factors');
    causes.append(
      ...factors.map(({ context, text, who }) => {
        const cause = h('li', context && 'faint');
        cause.append(whoTag(who), ` ${text}`);
        if (context) {
          const tag = h('span', 'tag', 'context');
          tag.title = 'Background to this goal, not a cause of it.';
          cause.append(' ', tag);
        }
        return cause;
      }),
    );
    row.append(causes);
  }
  return row;
}

function momentRow({ watch, when }: MomentItem): HTMLElement {
  const row = h('li');
  const line = h('div', 'moment');
  line.append(h('time', undefined, when), whoTag(watch.who), h('b', undefined, watch.title));
  row.append(line);
  if (watch.caption) row.append(h('p', 'small soft', watch.caption));
  return row;
}

export function whoTag(who: string): HTMLElement {
  return h('span', `tag ${who.toLowerCase()}`, who);
}
