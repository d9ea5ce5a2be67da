// The page of the small window over the game: draws the card that it is sent.
import type { CardMessage } from '../../../overlay/cards';
import { byId } from '../../dom';

declare global {
  interface Window {
    /** The page's only way out of itself, and a one-way street. */
    readonly veldaneOverlay: { onCard(listener: (message: CardMessage) => void): void };
  }
}

function draw(message: CardMessage): void {
  const box = byId('card');
  box.classList.toggle('going', message === null);
  if (message === null) return;
  const card = message === 'clear' ? undefined : message;
  box.classList.toggle('reminder', card?.kind === 'save-reminder');
  box.hidden = !card;
  if (!card) return;
  const [first, second] = card.lines;
  write('card-title', card.title);
  write('card-line-1', first);
  write('card-line-2', second);
  write('card-footer', card.footer);
}

function write(id: string, text = ''): void {
  const line = byId(id);
  line.textContent = text;
  line.hidden = !text;
}

window.veldaneOverlay.onCard(draw);
