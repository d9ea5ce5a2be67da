// Redraws a region without taking the keyboard away from the player.

/** What a region tells about its controls, each known by a key that outlives a redraw. */
export interface FocusDoc {
  /** The focused control's key and text selection, or nothing when the focus is elsewhere. */
  activeKey(): { key: string; start?: number | null; end?: number | null } | undefined;
  find(key: string): HTMLElement | undefined;
  /** Takes the focus when the keyed control is gone or disabled. */
  fallback?(): HTMLElement | undefined;
}

export function redrawKeepingFocus(doc: FocusDoc, render: () => void): void {
  const before = doc.activeKey();
  render();
  if (!before) return;
  const control = doc.find(before.key);
  if (!control || ('disabled' in control && control.disabled)) {
    doc.fallback?.()?.focus();
    return;
  }
  control.focus();
  if (typeof before.start === 'number' && typeof before.end === 'number' && 'setSelectionRange' in control) {
    (control as HTMLInputElement).setSelectionRange(before.start, before.end);
  }
}

/** Gives a control that is drawn anew the key by which it gets the keyboard back. */
export function keyed<T extends HTMLElement>(control: T, key: string): T {
  control.dataset.key = key;
  return control;
}

/** A region whose controls carry their keys as "data-key". */
export function keyedControls(region: HTMLElement): FocusDoc {
  return {
    activeKey: () => {
      const active = document.activeElement as HTMLInputElement;
      const key = region.contains(active) ? active.dataset.key : undefined;
      return key === undefined ? undefined : { key, start: active.selectionStart, end: active.selectionEnd };
    },
    find: key =>
      region.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]:not([hidden], [hidden] *)`) ??
      undefined,
  };
}

/** Folds stay open and keep the keyboard, each known by its name and the part of the page in which it stands. */
export function redrawKeepingFolds(region: HTMLElement, render: () => void): void {
  const opened = new Set([...region.querySelectorAll<HTMLElement>('details[open]')].map(foldName));
  const focused = document.activeElement?.matches('summary') && document.activeElement.parentElement;
  const active = focused && region.contains(focused) ? foldName(focused) : undefined;
  render();
  for (const fold of region.querySelectorAll('details')) {
    const name = foldName(fold);
    if (opened.has(name)) fold.open = true;
    if (name === active) fold.querySelector('summary')?.focus({ preventScroll: true });
  }
}

function foldName(fold: HTMLElement): string {
  const part = fold.closest('[id], [aria-labelledby]');
  const name = part?.id || part?.getAttribute('aria-labelledby');
  return `${name} ${fold.querySelector('summary')?.textContent}`;
}
