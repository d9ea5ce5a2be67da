// How long the players and the ball stayed in each cell of the field, in seconds by cell.
import { HEATMAP_COLS, HEATMAP_ROWS, heatmapCell } from '../../shared/field';
import type { MatchTimeline } from '../timeline/timeline';
import type { CountedPlay } from './counted-play';

/** Seen by the player's team, which has its own goal in the first row. */
export function playerGrid({ dt, players }: MatchTimeline, play: CountedPlay, player: number): Float64Array {
  const { team, x, y } = players[player];
  const side = team === 1 ? -1 : 1;
  const grid = emptyGrid();
  for (const frame of play.framesOf[player]) grid[heatmapCell(side * x[frame], side * y[frame])] += dt[frame];
  return grid;
}

/** With blue's goal in the first row. */
export function ballGrid({ dt }: MatchTimeline, { frames, ball }: CountedPlay): Float64Array {
  const grid = emptyGrid();
  for (const frame of frames) grid[heatmapCell(ball.x[frame], ball.y[frame])] += dt[frame];
  return grid;
}

export function sumGrids(grids: readonly Float64Array[]): Float64Array {
  return emptyGrid().map((_, cell) => grids.reduce((sum, grid) => sum + grid[cell], 0));
}

function emptyGrid(): Float64Array {
  return new Float64Array(HEATMAP_COLS * HEATMAP_ROWS);
}
