// Keys that work on every page.
import { byId } from '../dom';
import { toggleSidebar } from './navigation';

export interface ShortcutDeps {
  search: () => void;
  /** Whether the list of matches stands there to be stepped through. */
  isListShown: () => boolean;
  step: (direction: 1 | -1) => void;
}

/** What is known of a pressed key. */
export interface KeyPress {
  key: string;
  /** Held with Ctrl or the like. */
  isCommand: boolean;
  /** Where a letter is text, or means something else. */
  isTaken: boolean;
  isListShown: boolean;
  /** The list of matches has the keyboard, or nothing has. */
  isInList: boolean;
}

export type Shortcut = 'search' | 'sidebar' | 'next match' | 'previous match';

/** Inputs that take no text, so that a letter typed there is still a shortcut. */
const NON_TEXT_INPUTS = ['checkbox', 'radio', 'range', 'button', 'submit', 'reset', 'file', 'color'];
/** Players of replays have keys of their own. */
const VIEWERS = '.v3d, .moment-layer';

const MATCH_KEYS: Record<string, Shortcut> = { j: 'next match', k: 'previous match' };
const LIST_KEYS: Record<string, Shortcut> = { ArrowDown: 'next match', ArrowUp: 'previous match' };

function shortcutFor(press: KeyPress): Shortcut | undefined {
  const { isCommand, isInList, isListShown, isTaken, key } = press;
  if (isTaken || isCommand) return undefined;
  if (key === '/') return 'search';
  if (key === '[') return 'sidebar';
  if (!isListShown) return undefined;
  return MATCH_KEYS[key] ?? (isInList ? LIST_KEYS[key] : undefined);
}

export function initShortcuts({ isListShown, search, step }: ShortcutDeps): void {
  const actions: Record<Shortcut, () => void> = {
    search,
    sidebar: toggleSidebar,
    'next match': () => step(1),
    'previous match': () => step(-1),
  };
  document.addEventListener('keydown', event => {
    const { key, target } = event;
    if (event.defaultPrevented || !(target instanceof HTMLElement)) return;
    const shortcut = shortcutFor({
      key,
      isCommand: isCommand(event),
      isTaken: takesText(target) || target.closest(VIEWERS) !== null,
      isListShown: isListShown(),
      isInList:
        [document.body, byId('matches-list')].includes(target) || byId('matches-body').contains(target),
    });
    if (!shortcut) return;
    event.preventDefault();
    actions[shortcut]();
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
