// The controls of the Custom maps page. Each is known by a key, and one that is off says why.

import { button, byId, h } from '../dom';
import type { Offer } from './view/refusals';

export function control<T extends HTMLElement = HTMLButtonElement>(key: string): T {
  return byId('view-custom-maps').querySelector<T>(`[data-key="${key}"]`)!;
}

export function keyedButton(className: string, text: string, key: string, name = text): HTMLButtonElement {
  const element = button(className, text);
  element.dataset.key = key;
  element.ariaLabel = name;
  return element;
}

/** Switches a control that stands in the page on or off, with the reason beside it. */
export function showOffer(element: HTMLButtonElement | HTMLSelectElement, { disabled, reason = '' }: Offer) {
  element.disabled = disabled;
  element.title = reason;
  let line = element.nextElementSibling;
  if (!line?.matches('.why')) {
    if (!reason) return;
    line = h('p', 'small faint why');
    line.id = `why-${element.dataset.key}`;
    element.setAttribute('aria-describedby', line.id);
    element.after(line);
  }
  line.textContent = reason;
}
