// Where players were, as pictures: cells from 0 to 1, or from -1 to 1 where two maps are compared.
import type { AggregatedHeatmap, HeatmapSet } from '../../analysis/reports/position-heatmaps';
import type { Heatmap } from '../../analysis/stats/match-stats';
import type { Team } from '../../analysis/timeline/timeline';
import { clamp } from '../../shared/numbers';

/** The own goal lies before the first row. */
export interface HeatmapView extends Heatmap {
  label: string;
  /** Whose colour to use. */
  team: Team;
  diverging?: true;
}

export interface WhereYouPlayView {
  games: number;
  all: HeatmapView;
  ball: HeatmapView;
  winGames: number;
  lossGames: number;
  /** With games of both results only, like what follows. */
  wins?: HeatmapView;
  losses?: HeatmapView;
  difference?: HeatmapView;
  /** The share of the time in the own half. */
  ownHalf?: { wins: number; losses: number; size: 'small' | 'noticeable' | 'large' };
}

/** Half the mean share of a cell is shown at full strength. */
const DIFFERENCE_FULL_SCALE = 0.5;

export function heatmapView(label: string, team: Team, map: Heatmap): HeatmapView {
  const cells = smoothCells(map);
  const largest = Math.max(...cells);
  return { ...sized(map), label, team, cells: cells.map(cell => (largest > 0 ? cell / largest : 0)) };
}

/** Shares over many games: the rarest and the most frequent places don't decide the colours of all others. */
export function aggregateHeatmapView(label: string, map: Heatmap): HeatmapView {
  const cells = smoothCells(map);
  const sorted = Float64Array.from(cells).sort();
  const low = sorted[Math.round(0.05 * (sorted.length - 1))];
  const span = sorted[Math.round(0.98 * (sorted.length - 1))] - low;
  const scaled = cells.map(cell => (span > 0 ? clamp((cell - low) / span, 0, 1) : 0));
  return { ...sized(map), label, team: 0, cells: scaled };
}

function differenceHeatmapView(label: string, map: Heatmap): HeatmapView {
  const scale = DIFFERENCE_FULL_SCALE / (map.cols * map.rows);
  const cells = smoothCells(map).map(cell => clamp(cell / scale, -1, 1));
  return { ...sized(map), label, team: 0, cells, diverging: true };
}

export function whereYouPlayView({
  all,
  ball,
  wins,
  losses,
  winsMinusLosses,
}: HeatmapSet): WhereYouPlayView | null {
  if (all.games === 0) return null;
  const view: WhereYouPlayView = {
    games: all.games,
    all: aggregateHeatmapView('All your games', all),
    ball: aggregateHeatmapView('Where the ball was', ball),
    winGames: wins.games,
    lossGames: losses.games,
  };
  if (!wins.games || !losses.games) return view;
  const shares = { wins: ownHalfShare(wins), losses: ownHalfShare(losses) };
  const difference = Math.abs(shares.wins - shares.losses);
  return {
    ...view,
    wins: aggregateHeatmapView(`In wins (${wins.games})`, wins),
    losses: aggregateHeatmapView(`In losses (${losses.games})`, losses),
    difference: differenceHeatmapView('More in wins (green) vs more in losses (red)', winsMinusLosses),
    ownHalf: {
      ...shares,
      size: difference < 0.03 ? 'small' : difference < 0.08 ? 'noticeable' : 'large',
    },
  };
}

function ownHalfShare({ cells, cols, rows }: AggregatedHeatmap): number {
  let own = 0;
  let all = 0;
  cells.forEach((cell, index) => {
    const row = Math.floor(index / cols);
    // The middle one of an odd number of rows counts half.
    own += cell * clamp(rows / 2 - row, 0, 1);
    all += cell;
  });
  return all > 0 ? own / all : 0;
}

/** A mean over each cell and its neighbours, the nearer the heavier. */
function smoothCells({ cells, cols, rows }: Heatmap): number[] {
  if (cols < 3 || rows < 3) return [...cells];
  return cells.map((_, index) => {
    const col = index % cols;
    const row = Math.floor(index / cols);
    let sum = 0;
    let weights = 0;
    for (let y = Math.max(0, row - 1); y <= Math.min(rows - 1, row + 1); y++) {
      for (let x = Math.max(0, col - 1); x <= Math.min(cols - 1, col + 1); x++) {
        const weight = (x === col ? 2 : 1) * (y === row ? 2 : 1);
        sum += weight * (cells[y * cols + x] ?? 0);
        weights += weight;
      }
    }
    return sum / weights;
  });
}

function sized({ cols, rows }: Heatmap): Pick<Heatmap, 'cols' | 'rows'> {
  return { cols, rows };
}
