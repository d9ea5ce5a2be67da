// What a page is drawn of, and how it is found again once it was made anew.

/** What is drawn as a whole, and by what it is known. */
export const PARTS = '[data-part], [id]';

/** What has taken the place of a part that was made anew. */
export function partLike({ dataset, id }: HTMLElement, box: HTMLElement): HTMLElement | null {
  const name = dataset.part ? `[data-part="${CSS.escape(dataset.part)}"]` : `#${CSS.escape(id)}`;
  return box.querySelector(name);
}

/** By what the player knows it, within its part. A fold's title comes without its counts. */
export function nameOf(element: HTMLElement): string {
  const fold = element.matches('details, summary') ? element.closest('details') : null;
  const head = fold?.querySelector('summary') ?? element;
  const { ariaLabel, textContent, title } = (fold && head.querySelector('h3')) ?? head;
  const part = element.closest<HTMLElement>(PARTS);
  return [part?.dataset.part ?? part?.id, element.dataset.key ?? (title || ariaLabel || textContent)].join(
    ' ',
  );
}
