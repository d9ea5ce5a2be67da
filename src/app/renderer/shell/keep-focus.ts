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

/** Folds stay open and keep the keyboard, each known by its place among those of the region. */
export function redrawKeepingFolds(region: HTMLElement, render: () => void): void {
  const folds = () => [...region.querySelectorAll('details')];
  const before = folds().map(fold => ({
    isOpen: fold.open,
    isFocused: fold.firstElementChild === document.activeElement,
  }));
  render();
  for (const [place, fold] of folds().entries()) {
    if (before[place]?.isOpen) fold.open = true;
    if (before[place]?.isFocused) fold.querySelector('summary')?.focus({ preventScroll: true });
  }
}
