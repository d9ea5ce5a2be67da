// The button that plays a moment of a match, wherever one is told of.
import type { WatchWindow } from '../views/attempts';
import { button } from './dom';
import type { ReturnPoint } from './shell/return-trip';

/** Leads to Matches to play a moment there; `anchor` is by which the page finds the place again. */
export type WatchMoment = (matchId: string, moment: WatchWindow, anchor: string) => void;

export function watchButton(title: string, onClick: () => void, text = '▶ Watch'): HTMLButtonElement {
  const watch = button('watch', text, onClick);
  watch.title = watchTitle(title);
  return watch;
}

export function watchTitle(title: string): string {
  return `Watch: ${title}`;
}

/** The item that a moment was watched from, and the button that was pressed, in sight. */
export function findWatched(item: HTMLElement | null, point: ReturnPoint) {
  const buttons = [...(item?.querySelectorAll<HTMLElement>('.watch') ?? [])];
  const control = buttons.find(({ title }) => title === point.control);
  const fold = control?.closest('details');
  if (fold) fold.open = true;
  return { anchor: item, control };
}
