// The coach's headline number on its scale, with the mark where it should be.
import type { BifView } from '../../views/coaching';
import { h, minorFold, svg } from '../dom';

/** The ends of the scale: nobody's share lies outside. */
const SCALE = [0.4, 0.9] as const;

const SIGNS: Partial<Record<BifView['status'], string>> = { below: '▼ ', 'on-target': '✓ ' };

export function bifCard(view: BifView): HTMLElement[] {
  const { status, statusText, title, value, target, tip, help } = view;
  const parts: HTMLElement[] = [
    h('p', 'bif-status', `${SIGNS[status] ?? ''}${statusText}`),
    h('h2', '', title),
  ];
  if (value !== undefined) parts.push(meter(value, target));
  return [
    ...parts,
    h('p', 'soft', tip),
    minorFold('What BIF is and how the target is set', h('p', '', help)),
  ];
}

function meter(value: number, target: number | undefined): HTMLElement {
  const at = (share: number) =>
    `${Math.min(100, Math.max(0, (100 * (share - SCALE[0])) / (SCALE[1] - SCALE[0])))}%`;
  const gauge = svg('svg', { class: 'gauge', 'aria-hidden': 'true' });
  gauge.append(svg('rect', { class: 'track', width: '100%' }), svg('rect', { width: at(value) }));
  if (target !== undefined) gauge.append(svg('rect', { class: 'aim', x: at(target) }));
  const box = h('div', 'bif-meter');
  box.append(gauge);
  return box;
}
