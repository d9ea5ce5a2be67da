// The pages of statistics, over the games of the filter or of one match: tables, maps, and a file of them to save.
import type { StatScope } from '../../ipc/analysis-requests';
import type { PageBridge } from '../../ipc/page-bridge';
import type { StatTabId, StatTabView } from '../../views/stat-tab';
import type { StatTableView } from '../../views/stat-table';
import { button, h, icon } from '../dom';
import { type Keep, keptParts, setChildren } from '../kept-parts';
import { latest } from '../latest';
import { modeName } from '../shell/date-range';
import { STAT_PAGES } from '../shell/page-list';
import { closePopovers } from '../shell/popovers';
import { stateSign } from '../state-sign';
import { arrangeColumns } from './arrange-columns';
import { csvExport } from './csv-export';
import { mapsCard, settingsCheckCard, timelineCard } from './stat-cards';
import { columnViews, createStatTable, type StatTable } from './stat-table';

export interface StatPagesOptions {
  /** Nothing while there is nothing to show. */
  scope: () => StatScope | undefined;
  /** Opens the match in the 3D viewer. */
  open3d?: () => void;
  /** Hears which page the player has picked here. */
  onPage?: (page: string) => void;
  /** The modes of which one can be picked to compare it with ranks. */
  teamSizes?: () => readonly number[];
  pickTeamSize?: (teamSize: number) => void;
}

/** One column of one table. */
export interface ColumnTarget {
  page: string;
  tab: StatTabId;
  /** The table's name within the tab. */
  table: string;
  key: string;
}

export interface StatPages {
  /** Asks for the shown page again. A quiet refresh leaves alone what the player has open. */
  refresh(quiet?: boolean): Promise<void>;
  page(): string;
  /** How many games of the filter the last answer is about. */
  games(): number;
  show(page: string): Promise<void>;
  reveal(target: ColumnTarget): Promise<void>;
}

export function createStatPages(
  container: HTMLElement,
  bridge: PageBridge,
  { onPage, open3d, pickTeamSize, scope: scopeOf, teamSizes }: StatPagesOptions,
): StatPages {
  const tables = new Map<string, StatTable>();
  const drawParts = keptParts();
  const notes = h('div', 'stack small faint');
  const panel = h('div', 'stat-panel');
  let page = STAT_PAGES[0];
  let games = 0;
  let marked: string | undefined;
  let isRevealing = false;

  const pills = STAT_PAGES.map(({ id, title }) => {
    const pill = button('', title, () => {
      void show(id);
      onPage?.(id);
    });
    pill.dataset.statpage = id;
    return pill;
  });
  const navigation = h('nav', 'chips');
  navigation.ariaLabel = 'Stat pages';
  navigation.append(...pills);
  const viewer = button('control', '3D viewer', open3d);
  viewer.prepend(icon('cube'));
  viewer.dataset.tool = 'viewer';
  viewer.disabled = !open3d;
  if (!open3d) viewer.title = 'Open a match (Matches tab) to watch it in 3D.';
  const tools = h('div', 'row stats-tools');
  tools.append(csvExport(bridge, scopeOf), viewer);
  const bar = h('div', 'stats-bar');
  bar.append(navigation, tools);
  container.append(bar, panel);
  markPills();

  const answers = latest<{ scope: StatScope; views: StatTabView[] }>(({ scope, views }) => {
    const counted = views.filter(view => view.scope === 'aggregate').map(view => view.games);
    games = Math.max(0, ...counted);
    const full = views.filter(view => !view.message && (view.scope === 'match' || view.games > 0));
    drawParts(keep => {
      const sections = full.flatMap(view => sectionsOf(view, keep));
      if (sections.length === 0) return showStates('empty', messagesOf(views));
      const texts = new Set(full.flatMap(view => view.notes));
      notes.replaceChildren(...[...texts].map(text => h('p', undefined, text)));
      const sizes = sizesToCompare(scope, full);
      const hint = sizes.length > 0 ? [keep('hint', sizes, () => rankHint(sizes))] : [];
      setChildren(panel, [...sections, notes, ...hint]);
    });
    panel.removeAttribute('data-loading');
    if (isRevealing) {
      panel.querySelector('thead .marked')?.scrollIntoView({ block: 'center', inline: 'center' });
    }
    isRevealing = false;
  });

  function sectionsOf(view: StatTabView, keep: Keep): HTMLElement[] {
    const { heatmaps, padMaps, settingsCheck, tab, timeline } = view;
    const maps = heatmaps ?? padMaps;
    return [
      settingsCheck && keep('check', settingsCheck, () => settingsCheckCard(settingsCheck)),
      ...view.tables.filter(({ rows }) => rows.length > 0).map(table => tableElement(tab, table)),
      timeline && keep('timeline', timeline, () => timelineCard(timeline)),
      maps && keep(tab, maps, () => mapsCard(view)),
    ].filter(section => section !== undefined);
  }

  function tableElement(tab: StatTabId, view: StatTableView): HTMLElement {
    const id = `${tab}/${view.group}`;
    const table = tables.get(id) ?? createStatTable(tab, view.group);
    tables.set(id, table);
    table.show(view, marked);
    return table.element;
  }

  /** Ranks can only be compared with one mode at a time. */
  function sizesToCompare(scope: StatScope, views: readonly StatTabView[]): readonly number[] {
    const rows = views.flatMap(view => view.tables).flatMap(table => table.rows);
    const isMixed = 'filter' in scope && scope.filter.teamSize === 0 && page.id !== 'camera';
    const hasPlayers = rows.some(row => !row.isTeam) && !rows.some(row => row.isReference);
    return isMixed && hasPlayers && pickTeamSize ? (teamSizes?.() ?? []) : [];
  }

  function rankHint(sizes: readonly number[]): HTMLElement {
    const hint = h('div', 'row small soft');
    const choices = sizes.map(size =>
      button('control', `Show ${modeName(size)} only`, () => pickTeamSize?.(size)),
    );
    hint.append('Rank reference rows are shown for one mode at a time.', ...choices);
    return hint;
  }

  function showStates(state: 'empty' | 'failed', texts: readonly string[], ...more: HTMLElement[]): void {
    panel.replaceChildren(
      ...texts.map(text => {
        const card = h('div', 'card');
        const box = h('div', 'state');
        box.append(stateSign(state), h('p', 'state-title', text), ...more);
        card.append(box);
        return card;
      }),
    );
  }

  function markPills(): void {
    for (const pill of pills) {
      const isShown = pill.dataset.statpage === page.id;
      pill.classList.toggle('on', isShown);
      pill.ariaCurrent = isShown ? 'page' : null;
    }
  }

  async function refresh(quiet = false): Promise<void> {
    const scope = scopeOf();
    if (!scope) return;
    if (!quiet) {
      closePopovers();
      panel.toggleAttribute('data-loading', true);
    }
    const { tabs } = page;
    try {
      await answers.ask(async () => {
        return { scope, views: await Promise.all(tabs.map(tab => bridge.statTab(tab, scope))) };
      });
    } catch {
      const again = button('control', 'Try again', () => void refresh());
      showStates('failed', ["Couldn't load these stats."], again);
      panel.removeAttribute('data-loading');
    }
  }

  function turnTo(id: string, column?: string): Promise<void> {
    page = STAT_PAGES.find(candidate => candidate.id === id) ?? page;
    marked = column;
    isRevealing = column !== undefined;
    markPills();
    return refresh();
  }
  const show = (id: string) => turnTo(id);

  return {
    refresh,
    page: () => page.id,
    games: () => games,
    show,
    reveal({ key, page: id, tab, table }) {
      const [{ title }] = arrangeColumns(tab, table, [key]).groups;
      columnViews.set(`${tab}/${table}`, { group: title });
      return turnTo(id, key);
    },
  };
}

function messagesOf(views: readonly StatTabView[]): string[] {
  const messages = new Set(views.flatMap(({ message = [] }) => message));
  return messages.size > 0 ? [...messages] : ['No games to show for this selection.'];
}
