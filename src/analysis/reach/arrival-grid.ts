// How soon a car could touch the ball at points all over the field, in layers from the floor up.
import { BALL_RADIUS, FIELD_HALF_X, FIELD_HALF_Y } from '../../shared/field';
import type { ArrivalTime } from './arrival-time';

/** uu between two points of a layer. */
export const GRID_SPACING = 256;
export const GRID_COLUMNS = (2 * FIELD_HALF_X) / GRID_SPACING + 1;
export const GRID_ROWS = (2 * FIELD_HALF_Y) / GRID_SPACING + 1;
/** The lowest layer is where the ball's centre is when it rolls. */
export const GRID_HEIGHTS = [BALL_RADIUS, 300, 600, 900, 1200];
export const LAYER_SIZE = GRID_COLUMNS * GRID_ROWS;

/** Seconds that stand for everything the car can't reach. */
export const FAR = 60;

/**
 * Row by row, each from one side wall to the other; every layer follows the one below it. The corners that the
 * walls cut off are filled like the rest, so that nothing breaks off in steps beside them.
 */
export function fillLayer(grid: Float32Array, layer: number, timeTo: ArrivalTime): void {
  let point = layer * LAYER_SIZE;
  for (let row = 0; row < GRID_ROWS; row++) {
    const y = row * GRID_SPACING - FIELD_HALF_Y;
    for (let column = 0; column < GRID_COLUMNS; column++) {
      const x = column * GRID_SPACING - FIELD_HALF_X;
      grid[point++] = Math.min(timeTo(x, y, GRID_HEIGHTS[layer]), FAR);
    }
  }
}
