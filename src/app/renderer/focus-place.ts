// Gives the keyboard to places that need not be controls, such as when the control that had it is gone.
import { byId } from './dom';

export function focusPlace(element: HTMLElement): void {
  if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) element.tabIndex = -1;
  element.focus({ preventScroll: true });
}

/** Past the sidebar and the filters. */
export function pageStart(): HTMLElement {
  // The list of matches stands before what is said of one of them.
  const starts = document.querySelectorAll<HTMLElement>('.view:not([hidden]) :is(h1, .list, .page-notice)');
  return [...starts].find(({ offsetParent }) => offsetParent) ?? byId('content');
}
