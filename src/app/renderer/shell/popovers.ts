// Small boxes over the page, one open at a time. Closing one sends it a "pop-closed" event.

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
