// Small boxes over the page, one open at a time. Closing one sends it a "pop-closed" event.

import { h } from '../dom';

const opened = new Set<HTMLElement>();
let watching = false;

/** Opens or closes a popover; flips it without `open`. */
export function togglePopover(pop: HTMLElement, open = pop.hidden): void {
  if (!watching) watchOutside();
  closePopovers(pop);
  if (open) {
    pop.hidden = false;
    opened.add(pop);
  } else {
    close(pop);
  }
}

export function closePopovers(except?: HTMLElement): void {
  for (const pop of [...opened]) if (pop !== except) close(pop);
}

function close(pop: HTMLElement): void {
  pop.hidden = true;
  opened.delete(pop);
  pop.dispatchEvent(new Event('pop-closed'));
}

/** A button with the box that it opens. The box gives the keyboard back to the button when it closes. */
export function popoverButton(
  opener: HTMLButtonElement,
  pop: HTMLElement,
  name: string,
  role: 'dialog' | 'menu' = 'dialog',
): HTMLElement {
  const anchor = h('div', 'pop-anchor');
  anchor.append(opener, pop);
  pop.classList.add('pop');
  pop.hidden = true;
  pop.role = role;
  pop.ariaLabel = name;
  opener.ariaHasPopup = role;
  opener.ariaExpanded = 'false';
  opener.addEventListener('click', () => {
    togglePopover(pop);
    opener.ariaExpanded = String(!pop.hidden);
  });
  pop.addEventListener('pop-closed', () => {
    opener.ariaExpanded = 'false';
    if (pop.contains(document.activeElement)) opener.focus();
  });
  return anchor;
}

function watchOutside(): void {
  watching = true;
  document.addEventListener('click', event => {
    const inside = event.target instanceof Element && event.target.closest('.pop, .pop-anchor, .search');
    if (!inside) closePopovers();
  });
  document.addEventListener('keydown', event => {
    if (event.key === 'Escape') closePopovers();
  });
}
