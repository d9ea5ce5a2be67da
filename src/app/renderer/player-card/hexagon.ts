// The card's hexagon: the player's shape over the rings, and the professionals' outline.
import {
  type Hexagon,
  letterRing,
  pointAt,
  polygonPoints,
  RING_LETTERS,
  ringPoints,
  tweenRings,
} from '../../../shared/card-hexagon';
import type { PlayerCardView } from '../../answers/player-card';
import { svg } from '../dom';

const BOX = 300;
const HEX: Hexagon = { cx: 150, cy: 150, r: 92 };
/** Between the outer ring and the buttons around it. */
const LABEL_GAP = 22;
const TWEEN_MS = 450;

/** Where the button of an axis stands, in percent of the box. */
export function labelSpot(axis: number): { left: number; top: number; align: 'start' | 'middle' | 'end' } {
  const [x, y] = pointAt({ ...HEX, r: HEX.r + LABEL_GAP }, axis, RING_LETTERS.length);
  const side = x - HEX.cx;
  const align = Math.abs(side) < 1 ? 'middle' : side > 0 ? 'start' : 'end';
  return { left: (100 * x) / BOX, top: (100 * y) / BOX, align };
}

export class CardHexagon {
  /** As drawn last, so that a new card grows out of the old one. */
  private drawn: number[] = [];
  private frame = 0;

  draw({ pros, stats }: Pick<PlayerCardView, 'pros' | 'stats'>): SVGSVGElement {
    cancelAnimationFrame(this.frame);
    const box = svg('svg', { viewBox: `0 0 ${BOX} ${BOX}`, 'aria-hidden': 'true', focusable: 'false' });
    box.append(goldLine(), ...rings(), ...letters());
    if (pros) {
      const points = polygonPoints(
        HEX,
        stats.map(stat => stat.prosRing),
      );
      box.append(svg('polygon', { class: 'hex-pros', points }));
    }
    const reached = stats.map(stat => stat.ring);
    if (reached.every(ring => ring > 0)) {
      const shape = svg('polygon', { class: 'hex-you' });
      box.append(shape);
      this.tween(shape, reached);
    } else {
      this.drawn = [];
      for (const [axis, ring] of reached.entries()) {
        if (ring === 0) continue;
        const [cx, cy] = pointAt(HEX, axis, ring);
        box.append(svg('circle', { class: 'hex-you', cx, cy, r: 3.5 }));
      }
    }
    return box;
  }

  private tween(shape: SVGPolygonElement, to: number[]): void {
    const from = this.drawn;
    this.drawn = to;
    const place = (t: number) => shape.setAttribute('points', polygonPoints(HEX, tweenRings(from, to, t)));
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
      place(1);
      return;
    }
    const start = performance.now();
    const step = () => {
      const t = (performance.now() - start) / TWEEN_MS;
      place(t);
      if (t < 1) this.frame = requestAnimationFrame(step);
    };
    step();
  }
}

function goldLine(): SVGDefsElement {
  const stops = ['gold', 'pale', 'gold', 'pale', 'gold'];
  const offsets = ['0%', '20%', '50%', '80%', '100%'];
  const gradient = svg('linearGradient', { id: 'pcard-ring-grad', x1: 0, y1: 0, x2: 0, y2: 1 });
  gradient.append(...stops.map((name, i) => svg('stop', { class: `ring-${name}`, offset: offsets[i] })));
  return svg('defs', {}, gradient);
}

function rings(): SVGElement[] {
  const outlines = RING_LETTERS.map(letter => {
    const name = letter === 'S' || letter === 'A' ? `hex-ring ${letter.toLowerCase()}` : 'hex-ring';
    return svg('polygon', { class: name, points: ringPoints(HEX, letterRing(letter)) });
  });
  const axes = [0, 1, 2, 3, 4, 5].map(axis => {
    const [x2, y2] = pointAt(HEX, axis, RING_LETTERS.length);
    return svg('line', { class: 'hex-ring', x1: HEX.cx, y1: HEX.cy, x2, y2 });
  });
  return [...outlines, ...axes];
}

/** On the upper right edge of its ring. */
function letters(): SVGElement[] {
  return RING_LETTERS.map(letter => {
    const ring = letterRing(letter);
    const [a, b] = [pointAt(HEX, 0, ring), pointAt(HEX, 1, ring)];
    const at = { x: ((a[0] + b[0]) / 2).toFixed(2), y: ((a[1] + b[1]) / 2 + 3).toFixed(2) };
    const name = letter === 'S' ? 'hex-letter s' : 'hex-letter';
    return svg('text', { class: name, 'text-anchor': 'middle', ...at }, letter);
  });
}
