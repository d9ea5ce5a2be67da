// What all charts with a time or game axis share: the scale of values, its grid, dots and lines.
import type { StatUnit } from '../../../analysis/stats/stat-units';
import { clamp } from '../../../shared/numbers';
import { counted, numberText } from '../../../shared/wording';
import { svg } from '../dom';

/** The part of a chart in which its data stands, in units of its view box. */
export interface Plot {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export interface ValuePoint {
  /** In ms since the epoch. */
  t: number;
  value: number | null;
  /** The average of the last games. */
  rolling: number | null;
}

/** In px on screen. */
const LABEL_SIZE = 10.5;
let drawnSizes: ResizeObserver | undefined;

/** `label` names it for screen readers; without one the page shows the same content as text. */
export function chart(width: number, height: number, label?: string): SVGSVGElement {
  const box = svg('svg', { class: 'chart', viewBox: `0 0 ${width} ${height}`, ...roleOf(label) });
  drawnSizes ??= new ResizeObserver(keepLetters);
  drawnSizes.observe(box);
  return box;
}

/** However large or small a chart is drawn, its letters are as large as elsewhere. */
function keepLetters(changes: readonly ResizeObserverEntry[]): void {
  for (const { contentRect, target } of changes) {
    const { width } = (target as SVGSVGElement).viewBox.baseVal;
    if (contentRect.width === 0) continue;
    target.setAttribute('font-size', String(round((LABEL_SIZE * width) / contentRect.width)));
  }
}

export function roleOf(label: string | undefined): Record<string, string> {
  return label === undefined ? { 'aria-hidden': 'true' } : { role: 'img', 'aria-label': label };
}

export function text(
  x: number,
  y: number,
  content: string,
  attributes: Record<string, string | number> = {},
) {
  return svg('text', { x: round(x), y: round(y), ...attributes }, content);
}

/** Stands in the middle of a chart without data. */
export function emptyText(x: number, y: number, content: string): SVGTextElement {
  return text(x, y, content, { 'text-anchor': 'middle', 'font-size': '1.2em' });
}

export function titled<Shape extends SVGElement>(shape: Shape, title: string): Shape {
  shape.append(svg('title', {}, title));
  return shape;
}

export function line(name: string, x1: number, y1: number, x2: number, y2: number): SVGLineElement {
  return svg('line', { class: name, x1: round(x1), y1: round(y1), x2: round(x2), y2: round(y2) });
}

export function dot(name: string, cx: number, cy: number, r: number): SVGCircleElement {
  return svg('circle', { class: name, cx: round(cx), cy: round(cy), r });
}

/** Joins points by straight lines. */
export function path(name: string, points: readonly (readonly [x: number, y: number])[]): SVGPathElement {
  return svg('path', { class: name, d: `M${points.map(([x, y]) => `${round(x)} ${round(y)}`).join('L')}` });
}

/** Begins and ends at a round number, with a round number at each line of the grid. */
export interface Scale {
  low: number;
  high: number;
  ticks: number[];
}

/** The scale that shows every average and nearly every value: a few odd games don't squeeze all others. */
export function valueScale(
  points: readonly ValuePoint[],
  unit: StatUnit,
  more: readonly number[] = [],
): Scale {
  const values = points.flatMap(({ value }) => value ?? []).sort((a, b) => a - b);
  const averages = points.flatMap(({ rolling }) => rolling ?? []);
  const quantile = (share: number) => values[Math.round(share * (values.length - 1))];
  const shown = [...averages, ...more, ...(values.length > 0 ? [quantile(0.02), quantile(0.98)] : [])];
  const finest = FINEST_STEP[unit];
  const all = [...values, ...averages];
  return roundScale(Math.min(...shown), Math.max(...shown), finest, {
    low: all.every(value => value >= 0) ? 0 : undefined,
    high: unit === 'pct' && all.every(value => value <= 1) ? 1 : undefined,
  });
}

const MOST_STEPS = 5;

/** No step is smaller than `finest`, which labels can still tell apart. Values end at `ends`, where there are any. */
export function roundScale(
  lowest: number,
  highest: number,
  finest: number,
  ends: { low?: number; high?: number } = {},
): Scale {
  // In whole steps of the finest kind, as 0.1 + 0.2 isn't 0.3.
  const room = highest > lowest ? 0 : 10 * finest;
  const from = Math.max(lowest - room, ends.low ?? -Infinity) / finest;
  const to = Math.min(highest + room, ends.high ?? Infinity) / finest;
  for (let power = 1; ; power *= 10) {
    for (const digit of [1, 2, 2.5, 5]) {
      const step = digit * power;
      const [first, last] = [Math.floor(from / step + 1e-6), Math.ceil(to / step - 1e-6)];
      if (!Number.isInteger(step) || last - first > MOST_STEPS) continue;
      const ticks = Array.from({ length: last - first + 1 }, (_, index) =>
        Number(((first + index) * step * finest).toFixed(6)),
      );
      return { low: ticks[0], high: ticks[ticks.length - 1], ticks };
    }
  }
}

/** Where a value stands; one outside the range stands on its edge. */
export function heightIn({ top, bottom }: Plot, { high, low }: Pick<Scale, 'low' | 'high'>) {
  return (value: number) => {
    const share = (clamp(value, low, high) - low) / (high - low);
    return bottom - share * (bottom - top);
  };
}

/** Games stand side by side, whatever time lay between them; a single one in the middle. */
export function placeIn({ left, right }: Plot, count: number) {
  return (index: number) => (count > 1 ? left + ((right - left) * index) / (count - 1) : (left + right) / 2);
}

export function grid(plot: Plot, scale: Scale, write: (value: number) => string): SVGElement[] {
  const height = heightIn(plot, scale);
  return scale.ticks.flatMap(value => {
    const y = height(value);
    return [
      line('c-grid', plot.left, y, plot.right, y),
      text(plot.left - 6, y + 4, write(value), { 'text-anchor': 'end' }),
    ];
  });
}

/** The first day at the left, the last and what is counted at the right. */
export function dates(
  { left, right }: Plot,
  y: number,
  points: readonly { t: number }[],
  noun?: string,
): SVGElement[] {
  const [from, to] = [points[0].t, points[points.length - 1].t].map(t => new Date(t));
  const year = from.getFullYear() === to.getFullYear() ? undefined : 'numeric';
  const last = shortDate(to, year);
  const end = noun === undefined ? last : `${last} · ${counted(points.length, noun)}`;
  return [text(left, y, shortDate(from, year)), text(right, y, end, { 'text-anchor': 'end' })];
}

function shortDate(date: Date, year?: 'numeric'): string {
  return date.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year });
}

/** What `axisText` still tells apart. */
const FINEST_STEP: Record<StatUnit, number> = {
  pct: 0.01,
  seconds: 1,
  uu: 1,
  'uu/s': 1,
  boost: 1,
  'per-min': 1,
  ratio: 0.01,
  count: 0.1,
};

export function axisText(unit: StatUnit, value: number | null): string {
  if (value === null || !Number.isFinite(value)) return 'n/a';
  switch (unit) {
    case 'pct':
      return `${Math.round(value * 100)}%`;
    case 'seconds':
      return `${Math.round(value)}s`;
    case 'uu':
    case 'uu/s':
      return numberText(Math.round(value));
    case 'boost':
    case 'per-min':
      return value.toFixed(0);
    case 'ratio':
      return value.toFixed(2);
    case 'count':
      return Number.isInteger(value) ? String(value) : value.toFixed(1);
  }
}

export function round(value: number): number {
  return Math.round(value * 10) / 10;
}
