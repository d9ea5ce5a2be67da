// Draws a page part by part. What still shows the same stays as it is, with all that the player has open in it.

/** Answers the part's element from last time, unless `shown` has changed since. */
export type Keep = (key: string, shown: unknown, build: () => HTMLElement) => HTMLElement;

export function keptParts(): (draw: (keep: Keep) => void) => void {
  let parts = new Map<string, { content: string; element: HTMLElement }>();
  return draw => {
    const drawn: typeof parts = new Map();
    draw((key, shown, build) => {
      const content = JSON.stringify(shown) ?? '';
      const last = parts.get(key);
      const part = last?.content === content ? last : { content, element: build() };
      drawn.set(key, part);
      return part.element;
    });
    parts = drawn;
  };
}

/** Taking an element out and putting it back would lose the focus and what is scrolled in it. */
export function setChildren(box: HTMLElement, children: readonly Node[]): void {
  const isSame =
    box.childNodes.length === children.length &&
    children.every((child, index) => child === box.childNodes[index]);
  if (!isSame) box.replaceChildren(...children);
}
