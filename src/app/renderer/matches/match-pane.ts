// The open match beside the list: how it ended, and what stood out in it.
import type { PageBridge } from '../../ipc/page-bridge';
import type { MatchDetailView, MatchNotesView, MatchRow } from '../../views/match-list';
import { byId, h } from '../dom';
import { latest } from '../latest';
import { currentTab, onTabChange } from '../shell/navigation';
import { type ColumnTarget, createStatPages, type StatPages } from '../stats/stat-pages';
import { dayKey, dayLabel, timeOfDay } from './match-days';
import { isOvertime } from './match-query';
import { MatchReplay } from './match-replay';
import { RESULT_WORD, resultClass } from './match-rows';
import { MatchTabs } from './match-tabs';

/** With fewer earlier games nothing can be told apart from the usual. */
const MIN_BASELINE_GAMES = 10;

export class MatchPane {
  openId: string | undefined;
  private hasReplay = false;
  private readonly replay: MatchReplay;
  private readonly stats: StatPages;
  private readonly tabs = new MatchTabs(tab => {
    this.showReplay();
    if (tab === 'stats') void this.stats.refresh();
  });
  private isAsked = false;
  private readonly detail = latest<{ view: MatchDetailView | undefined }>(({ view }) => this.take(view));

  constructor(
    private readonly bridge: PageBridge,
    private readonly rowOf: (id: string) => MatchRow | undefined,
    private readonly onOpened: (id: string) => void,
  ) {
    this.replay = new MatchReplay(bridge);
    this.stats = createStatPages(byId('match-stat-tabs'), bridge, {
      scope: () => (this.openId !== undefined && this.hasReplay ? { matchId: this.openId } : undefined),
      open3d: () => this.tabs.choose('replay'),
    });
    byId('match-watch').addEventListener('click', () => this.tabs.choose('replay'));
    onTabChange(() => this.showReplay());
  }

  /** False once the player has opened a match: none opens by itself any more. */
  get mayOpenFirst(): boolean {
    return !this.isAsked;
  }

  async open(id: string): Promise<void> {
    this.isAsked = true;
    await this.detail.ask(async () => ({ view: await this.bridge.matchDetail(id) }));
  }

  /** Shows a column of the open match's tables. False when there is no such match. */
  reveal(target: ColumnTarget): boolean {
    if (!this.hasReplay) return false;
    this.tabs.choose('stats');
    void this.stats.reveal(target);
    return true;
  }

  /** The 3D viewer exists only while it can be seen. */
  showReplay(): void {
    const isSeen = currentTab() === 'matches' && this.hasReplay && this.tabs.chosen === 'replay';
    if (isSeen && this.openId !== undefined) void this.replay.show(this.openId);
    else this.replay.close();
  }

  private take(view: MatchDetailView | undefined): void {
    if (!view) {
      this.isAsked = this.openId !== undefined;
      return;
    }
    this.openId = view.id;
    this.hasReplay = view.unsupportedMode === undefined;
    byId('match-pick').hidden = true;
    byId('match-open').hidden = false;
    drawVerdict(view, this.rowOf(view.id));
    for (const id of ['match-watch', 'match-replay-parts']) byId(id).hidden = !this.hasReplay;
    drawNotes(view.notes);
    const { warnings } = view;
    byId('match-warnings').textContent = warnings.length > 0 ? `Notes: ${warnings.join('; ')}` : '';
    this.tabs.choose(this.tabs.chosen);
    byId('match-detail').scrollTop = 0;
    this.onOpened(view.id);
  }
}

function drawVerdict({ result, subtitle, title, unsupportedMode }: MatchDetailView, row?: MatchRow): void {
  const score = unsupportedMode ? undefined : (row?.score ?? /^\w+ (\d+ - \d+)/.exec(title)?.[1]);
  const heading = byId('match-title');
  heading.className = resultClass(result);
  heading.ariaLabel = title;
  heading.replaceChildren(h('span', undefined, RESULT_WORD[result]));
  if (score) heading.append(` ${score.replace(' - ', '–')} `);
  if (row && isOvertime(row.duration)) heading.append(h('span', 'tag', 'OT'));

  byId('match-meta').hidden = !row;
  byId('match-meta').replaceChildren(...(row ? facts(row) : []));
  const name = /"(.*)"$/.exec(subtitle)?.[1];
  const line = row ? (name ? `Replay "${name}"` : '') : `${title} · ${subtitle}`;
  const sub = byId('match-subtitle');
  sub.textContent = line;
  sub.title = subtitle;
  sub.hidden = line === '';
  byId('match-headline').textContent = unsupportedMode ?? '';
  byId('match-headline').hidden = !unsupportedMode;
}

function facts(row: MatchRow): HTMLElement[] {
  const day = dayLabel(dayKey(row), new Date());
  const told: [string, string][] = [
    ['Playlist', [row.playlist, row.mode].filter(Boolean).join(', ')],
    ['Map', row.map || '-'],
    ['Played', `${day}, ${timeOfDay(row)}`],
    ['Length', row.duration],
  ];
  return told.map(([name, value]) => {
    const pair = h('div');
    pair.append(h('dt', undefined, name), h('dd', undefined, value));
    return pair;
  });
}

function drawNotes({ baselineGames, items }: MatchNotesView): void {
  const good = items.filter(note => note.good === true).length;
  const bad = items.filter(note => note.good === false).length;
  byId('match-notes-count').textContent = String(items.length);
  byId('match-notes-sub').textContent = [good > 0 && `${good} good`, bad > 0 && `${bad} to watch`]
    .filter(Boolean)
    .join(', ');
  byId('match-notes-list').replaceChildren(
    ...items.map(note => h('li', note.good === null ? 'plain' : note.good ? 'plus' : 'minus', note.text)),
  );
  const stoodOut = items.length > 0 ? 'Compared' : 'Nothing stood out compared';
  byId('match-notes-basis').textContent =
    baselineGames >= MIN_BASELINE_GAMES
      ? `${stoodOut} with your ${baselineGames} previous games of this mode.`
      : 'Needs at least 10 earlier games of this mode to compare against.';
}
