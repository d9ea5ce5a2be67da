// The Stats page: every number of the player's games, averaged and set beside those of the others in them.
import { byId } from '../dom';
import type { AnalysisFrame, AnalysisPage } from '../shell/analysis-frame';
import { emptyWindowNote } from '../shell/date-range';
import { currentStatPage, noteStatPage, showStatPage } from '../shell/navigation';
import { STAT_PAGES } from '../shell/page-list';
import { drawRangeNote } from '../shell/range-note';
import { type ColumnTarget, createStatPages } from './stat-pages';

export interface StatsPage extends AnalysisPage {
  /** Shows one column, wherever the player is. */
  reveal(target: ColumnTarget): void;
}

export function createStatsPage(frame: AnalysisFrame): StatsPage {
  const drawHead = () => {
    const page = STAT_PAGES.find(({ id }) => id === currentStatPage());
    byId('stats-title').textContent = page?.title ?? 'Stats';
    byId('stats-sub').textContent = `Averages per game · ${frame.filterWords()}`;
  };
  const pages = createStatPages(byId('coach-stat-tabs'), frame.bridge, {
    scope: () => ({ filter: frame.filter() }),
    onPage: page => {
      noteStatPage(page);
      drawHead();
    },
    modes: frame,
  });

  return {
    async refresh(filter, quiet) {
      drawHead();
      const isOther = currentStatPage() !== pages.page();
      await (isOther ? pages.show(currentStatPage()) : pages.refresh(quiet));
      const hasNone = pages.games() === 0 && filter.range !== 'all';
      const counts = hasNone ? await frame.bridge.rangeCounts(filter) : undefined;
      const note = counts && emptyWindowNote(filter, counts.games, counts.allTimeGames);
      drawRangeNote('stats-range-note', note, frame.setRange);
    },
    reveal(target) {
      showStatPage(target.page);
      void pages.reveal(target);
    },
  };
}
