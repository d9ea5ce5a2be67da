// Text that the player has selected, such as to copy it, when the page around it is made anew.

import { PARTS, partLike } from './parts';

/** Answers how to select it again, where it is still there. */
export function keepSelected(box: HTMLElement): () => void {
  const selection = getSelection();
  if (!selection || selection.isCollapsed || !box.contains(selection.anchorNode)) return () => {};
  const range = selection.getRangeAt(0);
  const around = range.commonAncestorContainer;
  const part =
    (around instanceof Element ? around : around.parentElement!).closest<HTMLElement>(PARTS) ?? box;
  const text = range.toString();
  const before = document.createRange();
  before.setStart(part, 0);
  before.setEnd(range.startContainer, range.startOffset);
  const start = before.toString().length;
  return () => {
    const now = part.isConnected ? part : partLike(part, box);
    if (!now || range.toString() === text) return;
    const again = nearest(now.textContent, text, start);
    if (again < 0) return;
    // The place before the first letter may be the end of the text before it.
    const [first, at] = placeAfter(now, again + 1);
    selection.setBaseAndExtent(first, at - 1, ...placeAfter(now, again + text.length));
  };
}

/** Where a text occurs in a longer one, of several places the one nearest to `start`. */
function nearest(whole: string, text: string, start: number): number {
  const before = whole.lastIndexOf(text, start);
  const after = whole.indexOf(text, start);
  return before < 0 || (after >= 0 && after - start < start - before) ? after : before;
}

function placeAfter(box: HTMLElement, letters: number): [Node, number] {
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  let left = letters;
  for (let text = texts.nextNode() as Text; left > text.length; text = texts.nextNode() as Text)
    left -= text.length;
  return [texts.currentNode, left];
}
