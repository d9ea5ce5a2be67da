// Keys that work on every page.
import { toggleSidebar } from './navigation';

/** Inputs that take no text, so that a letter typed there is still a shortcut. */
const NON_TEXT_INPUTS = ['checkbox', 'radio', 'range', 'button', 'submit', 'reset', 'file', 'color'];

export function initShortcuts(): void {
  document.addEventListener('keydown', event => {
    if (event.defaultPrevented || isCommand(event)) return;
    if (event.target instanceof HTMLElement && takesText(event.target)) return;
    if (event.key === '[') {
      event.preventDefault();
      toggleSidebar();
    }
  });
}

/** Many keyboards have "[" on AltGr, which Windows reports as Ctrl and Alt together. */
export function isCommand({ altKey, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return metaKey || ctrlKey !== altKey;
}

function takesText(target: HTMLElement): boolean {
  if (target instanceof HTMLInputElement) return !NON_TEXT_INPUTS.includes(target.type);
  return target.isContentEditable || target.matches('textarea, select');
}
