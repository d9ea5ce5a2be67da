// Where a card stands on the screen, in the display's own device-independent pixels.
import { clamp } from '../../shared/numbers';

export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

export const CORNERS = ['top-right', 'top-left', 'bottom-left', 'bottom-right'] as const;
export type Corner = (typeof CORNERS)[number];

export const CARD_WIDTH = 320;
const CARD_HEIGHT = 100;
const MARGIN = 32;
/** A card never takes more of a narrow display. */
const WIDTH_SHARE = 0.25;

/** `display` is all of it: the game has no taskbar. */
export function cardBounds(display: Bounds, corner: Corner): Bounds {
  const width = clamp(Math.floor(display.width * WIDTH_SHARE), 1, CARD_WIDTH);
  const height = Math.max(1, Math.round((CARD_HEIGHT * width) / CARD_WIDTH));
  const [side, edge] = corner.split('-').reverse();
  const x = side === 'left' ? MARGIN : display.width - MARGIN - width;
  const y = edge === 'top' ? MARGIN : display.height - MARGIN - height;
  return { x: Math.round(display.x + x), y: Math.round(display.y + y), width, height };
}
