// Where windows of a test launch open: never on the display a developer works at.
import type { Display, Rectangle } from 'electron';

type DisplayPlace = Pick<Display, 'id' | 'workArea'>;

/** Centred on a secondary display, or offscreen when there is none. */
export function testPlacement(
  displays: readonly DisplayPlace[],
  primaryId: number,
  wanted: number | undefined,
  width: number,
  height: number,
): { bounds: Rectangle } | { offscreen: true } {
  const others = displays.filter(display => display.id !== primaryId);
  const chosen =
    others.find(display => display === displays[wanted ?? -1]) ??
    others.find(({ workArea }) => workArea.height > workArea.width) ??
    others[0];
  if (!chosen) return { offscreen: true };
  const area = chosen.workArea;
  const size = { width: Math.min(width, area.width), height: Math.min(height, area.height) };
  return {
    bounds: {
      x: Math.round(area.x + (area.width - size.width) / 2),
      y: Math.round(area.y + (area.height - size.height) / 2),
      ...size,
    },
  };
}
