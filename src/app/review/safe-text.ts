// Texts of review sets and notes: what they may hold, so that they show as what they are.
import { isText } from '../../shared/checks';

export const MAX_NOTE = 280;

/** Control characters, line separators, half characters and what turns the direction of writing. */
const UNSAFE = /[\p{Cc}\p{Zl}\p{Zp}\p{Cs}\p{Bidi_Control}]/u;

/** Not empty unless `minLength` says so. */
export function isSafeText(value: unknown, maxLength: number, minLength = 1): value is string {
  return isText(value, maxLength) && value.length >= minLength && !UNSAFE.test(value);
}

/** What the player typed, as a note that can be saved. */
export function cleanNote(typed: string): string {
  const safe = typed.replace(new RegExp(UNSAFE, 'gu'), ' ').trim();
  // A cut may leave half a character.
  return safe
    .slice(0, MAX_NOTE)
    .replace(/[\uD800-\uDBFF]$/, '')
    .trim();
}
