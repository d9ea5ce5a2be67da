// The pitch beside a page's word on why there is nothing to see: it is empty, at work, or it has failed.
import { svg } from './dom';

const MIDDLES = {
  empty: { d: 'M19 30h10' },
  busy: { class: 'state-run', d: 'M24 23a7 7 0 1 1-6.5 4.5' },
  failed: { class: 'state-bad', d: 'M20 26l8 8m0-8l-8 8' },
};

export function stateSign(state: keyof typeof MIDDLES): SVGSVGElement {
  return svg(
    'svg',
    { class: 'state-sign', viewBox: '0 0 48 60', 'aria-hidden': 'true' },
    svg('path', { d: 'M10 3h28l7 7v40l-7 7H10l-7-7V10zM3 30h42M18 57v2.5h12V57M18 3V.5h12V3' }),
    svg('circle', { class: 'state-hole', cx: 24, cy: 30, r: 11 }),
    svg('path', MIDDLES[state]),
  );
}
