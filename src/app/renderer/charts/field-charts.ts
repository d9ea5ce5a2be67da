// The field from above, as the player sees it: their own goal is at the bottom. From there, +x lies on the left.
import type { SetupSketch } from '../../../analysis/coaching/setups/setup-card';
import { BOOST_PADS, FIELD_HALF_X, FIELD_HALF_Y } from '../../../shared/field';
import { clamp } from '../../../shared/numbers';
import type { HeatmapView } from '../../answers/heatmaps';
import type { PadMapView } from '../../answers/stat-maps';
import { svg } from '../dom';
import { roleOf, round, text, titled } from './axes';

/** The field's lines within the drawing, which is 164 by 205. */
const FIELD = { left: 8, right: 156, top: 8, bottom: 197 };
const OUTLINE = 'M28.7 8H135.3L156 28.7V176.3L135.3 197H28.7L8 176.3V28.7z';

/** Where a place on the field, in uu as blue has them, stands in the drawing. */
export function fieldPoint(x: number, y: number): [x: number, y: number] {
  const across = (FIELD_HALF_X - clamp(x, -FIELD_HALF_X, FIELD_HALF_X)) / (2 * FIELD_HALF_X);
  const up = (clamp(y, -FIELD_HALF_Y, FIELD_HALF_Y) + FIELD_HALF_Y) / (2 * FIELD_HALF_Y);
  return [FIELD.left + across * (FIELD.right - FIELD.left), FIELD.bottom - up * (FIELD.bottom - FIELD.top)];
}

/** How far a car that points right in the drawing is turned, in degrees clockwise. It steers right as in the game. */
export function fieldTurn(headingDegrees: number): number {
  return headingDegrees - 180;
}

function drawing(name: string, label?: string): SVGSVGElement {
  return svg(
    'svg',
    { class: name, viewBox: '0 0 164 205', ...roleOf(label) },
    svg('path', { class: 'pitch', d: OUTLINE }),
  );
}

function markings(): SVGElement[] {
  return [
    svg('path', { class: 'pitch-line', d: 'M8 102.5H156' }),
    svg('circle', { class: 'pitch-line', cx: 82, cy: 102.5, r: 16.3 }),
    svg('path', { class: 'pitch-goal', d: 'M65.7 197h32.6v6H65.7zM65.7 2h32.6v6H65.7z' }),
  ];
}

/** The field with its lines and nothing on it. */
export function emptyField(name: string, label?: string): SVGSVGElement {
  const box = drawing(name, label);
  box.append(...markings());
  return box;
}

/** So many strengths of a colour; cells of one strength are one shape. */
const STRENGTHS = 16;

export function heatmapChart({ cells, cols, diverging, label, rows, team }: HeatmapView): SVGSVGElement {
  const box = drawing('field-map', label);
  const width = (FIELD.right - FIELD.left) / cols;
  const height = (FIELD.bottom - FIELD.top) / rows;
  const shapes = new Map<string, string>();
  cells.forEach((cell, index) => {
    // The root keeps places visible that were seldom visited; small differences stay faint.
    const strength = diverging ? 0.9 * Math.abs(cell) : 0.95 * Math.sqrt(Math.max(0, cell));
    const step = Math.ceil(Math.min(1, strength) * STRENGTHS);
    if (step === 0) return;
    const colour = diverging ? (cell > 0 ? 'f-win' : 'f-loss') : team === 0 ? 'f-blue' : 'f-orange';
    const x = FIELD.right - ((index % cols) + 1) * width;
    const y = FIELD.bottom - (Math.floor(index / cols) + 1) * height;
    const key = `${colour} ${step}`;
    // A little larger than the cell, so that no seams show.
    const square = `M${round(x)} ${round(y)}h${round(width + 0.3)}v${round(height + 0.3)}h-${round(width + 0.3)}z`;
    shapes.set(key, (shapes.get(key) ?? '') + square);
  });
  const layer = svg('g');
  for (const [key, d] of shapes) {
    const [colour, step] = key.split(' ');
    layer.append(svg('path', { class: colour, opacity: (Number(step) / STRENGTHS).toFixed(2), d }));
  }
  const whole = svg('rect', { width: 164, height: 205, fill: 'none' });
  box.append(svg('g', { class: 'cells' }, whole, layer), ...markings());
  return box;
}

export function padMapChart({ counts, label, max, team }: PadMapView): SVGSVGElement {
  const box = emptyField('field-map', label);
  for (const [index, pad] of BOOST_PADS.entries()) {
    const count = counts[index] ?? 0;
    const [cx, cy] = fieldPoint(pad.x, pad.y).map(round);
    const colour = count > 0 ? (team === 0 ? 'f-blue' : 'f-orange') : 'pad-off';
    const spot = svg('circle', {
      class: pad.big ? `${colour} pad-big` : colour,
      cx,
      cy,
      r: pad.big ? 8 : 4.5,
    });
    if (count > 0) spot.setAttribute('fill-opacity', (0.2 + (0.8 * count) / max).toFixed(3));
    const written = Number.isInteger(count) ? String(count) : count.toFixed(1);
    const title = `${pad.big ? 'Big' : 'Small'} pad: ${written} pickup${count === 1 ? '' : 's'}`;
    box.append(titled(spot, title));
    if (pad.big && count > 0) {
      box.append(text(cx, cy + 3, written, { class: 'pad-n', 'text-anchor': 'middle', 'font-size': 8.5 }));
    }
  }
  return box;
}

/** The page says the same in words. */
export function setupSketch({ ball, car, launch }: SetupSketch): SVGSVGElement {
  const box = emptyField('setup-sketch');
  const [x, y] = fieldPoint(...ball).map(round);
  if (launch) {
    const [x2, y2] = fieldPoint(...launch).map(round);
    box.append(svg('line', { class: 'c-now setup-launch', x1: x, y1: y, x2, y2 }));
  }
  if (car) {
    const [cx, cy] = fieldPoint(car.x, car.y).map(round);
    const transform = `translate(${cx},${cy}) rotate(${round(fieldTurn(car.headingDeg))})`;
    box.append(svg('path', { class: 'f-blue setup-car', transform, d: 'M11 0L-7-7V7z' }));
  }
  box.append(svg('circle', { class: 'setup-ball', cx: x, cy: y, r: 6 }));
  return box;
}
