// The player's ratings: the letters of the player card over time, and the game's own MMR.
import { clamp } from '../../../shared/numbers';
import { numberText } from '../../../shared/wording';
import { svg } from '../dom';
import {
  chart,
  dates,
  dot,
  emptyText,
  grid,
  heightIn,
  line,
  type Plot,
  path,
  placeIn,
  round,
  roundScale,
  text,
  titled,
} from './axes';
import { prosLine } from './stat-charts';

export interface RatingChart {
  yMin: number;
  yMax: number;
  bands: readonly { letter: string; from: number; to: number }[];
  points: readonly { t: number; v: number }[];
  pros: number | null;
  /** Why there is no line yet. */
  reason?: string;
}

const RATING: Plot = { left: 26, right: 350, top: 8, bottom: 148 };

export function ratingChart({ bands, points, pros, reason, yMax, yMin }: RatingChart): SVGSVGElement {
  const box = chart(360, 170);
  const height = heightIn(RATING, { low: yMin, high: yMax });
  for (const [index, { letter, from, to }] of bands.entries()) {
    const [top, bottom] = [height(to), height(from)];
    box.append(
      band(index, RATING.left, RATING.right, top, bottom),
      text(20, (top + bottom) / 2 + 4, letter, { 'text-anchor': 'end' }),
    );
  }
  if (reason !== undefined || points.length === 0) {
    box.append(emptyText(188, 78, reason === undefined ? 'No games yet' : 'No line yet'));
    return box;
  }
  const place = placeIn(RATING, points.length);
  const joined = points.map(({ v }, index) => [place(index), height(v)] as const);
  if (pros !== null) box.append(prosLine(RATING, height(pros)));
  box.append(
    joined.length > 1 ? path('c-line', joined) : dot('c-read', ...joined[0], 3),
    ...dates(RATING, 164, points),
  );
  return box;
}

export interface MmrChart {
  points: readonly {
    t: number;
    mmr: number;
    title: string;
    /** The game may not have updated it yet. */
    uncertain?: boolean;
    /** Games without a reading lie before it. */
    gapBefore?: boolean;
    /** It begins a season. */
    season?: boolean;
  }[];
  peak: { index: number; label: string };
  /** Stretches of points at one rank, both ends included. */
  tiers: readonly { from: number; to: number; label: string }[];
}

const MMR: Plot = { left: 44, right: 608, top: 18, bottom: 186 };
/** Above the highest reading and below the lowest one. */
const MMR_ROOM = 5;
/** By their letters, a stretch has room for the rank's whole name, its short one or none. */
const TIER_LETTER_WIDTH = 6.5;
/** Of readings closer than this, one has a dot: thousands of dots would hold up every change of the page. */
const DOT_STEP = 1;
/** Where the line comes higher than this below the top, the name goes to the bottom. */
const TIER_LABEL_ROOM = 22;

export function progressMmrChart({ peak, points, tiers }: MmrChart): SVGSVGElement {
  const box = chart(620, 210);
  const readings = points.map(({ mmr }) => mmr);
  const scale = roundScale(Math.min(...readings) - MMR_ROOM, Math.max(...readings) + MMR_ROOM, 10);
  const height = heightIn(MMR, scale);
  // A ring or a dot at either end keeps off the labels.
  const place = placeIn({ ...MMR, left: MMR.left + 8, right: MMR.right - 8 }, points.length);
  const half = points.length > 1 ? (place(1) - place(0)) / 2 : 0;

  const names: SVGElement[] = [];
  for (const [index, { from, to, label }] of tiers.entries()) {
    const left = from === 0 ? MMR.left : place(from) - half;
    const right = to === points.length - 1 ? MMR.right : Math.max(left + 1, place(to) + half);
    box.append(band(index, left, right, MMR.top, MMR.bottom));
    const room = (right - left - 6) / TIER_LETTER_WIDTH;
    const name = [label, shortTier(label)].find(text => text.length <= room);
    if (name === undefined) continue;
    const line = Math.min(...points.slice(from, to + 1).map(({ mmr }) => height(mmr)));
    const isTaken = line < MMR.top + TIER_LABEL_ROOM;
    const foot = isTaken ? MMR.bottom - 6 : MMR.top + 11;
    names.push(titled(text(left + 4, foot, name, { class: 'c-tier' }), label));
  }
  box.append(...grid(MMR, scale, numberText));

  const joins: { name: string; to: number; points: (readonly [x: number, y: number])[] }[] = [];
  for (const [index, { gapBefore, mmr, season, uncertain }] of points.entries()) {
    if (index === 0) continue;
    const [before, here] = [place(index - 1), place(index)];
    if (season) {
      const between = (before + here) / 2;
      box.append(line('c-season', between, MMR.top, between, MMR.bottom));
    }
    if (gapBefore) continue;
    const name = `c-line thin${uncertain ? ' dash' : ''}`;
    let join = joins.at(-1);
    if (join?.name !== name || join.to !== index - 1) {
      join = { name, to: index, points: [[before, height(points[index - 1].mmr)]] };
      joins.push(join);
    }
    join.points.push([here, height(mmr)]);
    join.to = index;
  }
  // Hundreds of readings would run into one thick line.
  const radius = points.length > 1 ? clamp(half, 1, 3) : 3;
  const dots: SVGElement[] = [];
  let nextDot = 0;
  for (const [index, { mmr, title, uncertain }] of points.entries()) {
    const x = place(index);
    if (x < nextDot) continue;
    nextDot = x + DOT_STEP;
    dots.push(titled(dot(`c-read${uncertain ? ' open' : ''}`, x, height(mmr), radius), title));
  }
  const top = [place(peak.index), height(points[peak.index].mmr)] as const;
  // Above the plot: inside it stand the names of the ranks.
  const middle = clamp(top[0], MMR.left + 34, MMR.right - 34);
  const label = text(middle, MMR.top - 6, peak.label, { class: 'g', 'text-anchor': 'middle' });
  box.append(
    ...names,
    ...joins.map(({ name, points }) => path(name, points)),
    ...dots,
    dot('c-ring', ...top, 6.5),
    label,
    ...dates(MMR, 204, points, 'reading'),
  );
  return box;
}

/** As players call it, such as "C3" or "GC1". */
function shortTier(name: string): string {
  if (name === 'Supersonic Legend') return 'SSL';
  const [rank, division] = name.split(/ (?=I+$)/);
  return `${rank.replace(/[a-z ]/g, '')}${division?.length ?? ''}`;
}

function band(index: number, left: number, right: number, top: number, bottom: number): SVGRectElement {
  return svg('rect', {
    class: index % 2 === 1 ? 'c-band alt' : 'c-band',
    x: round(left),
    y: round(top),
    width: round(right - left),
    height: round(bottom - top),
  });
}
