// Taking players' names out of texts that leave the machine or are kept in logs.
import { escapeRegExp } from './escape-regexp';

const LETTER_OR_NUMBER = /[\p{L}\p{N}]/u;

/**
 * Replaces every name of at least `minLength` characters wherever it stands as a word of its own, in any
 * capitals: "al" goes from "goal by AL", never from "goal" itself.
 */
export function scrubNames(
  text: string,
  names: Iterable<string>,
  replacement = 'a player',
  minLength = 3,
): string {
  const longestFirst = [...new Set(names)]
    .filter(name => name.length >= minLength && LETTER_OR_NUMBER.test(name))
    .sort((a, b) => b.length - a.length);
  return longestFirst.reduce((scrubbed, name) => scrubbed.replace(wholeWord(name), () => replacement), text);
}

function wholeWord(name: string): RegExp {
  return new RegExp(`(?<![\\p{L}\\p{N}])${escapeRegExp(name)}(?![\\p{L}\\p{N}])`, 'giu');
}
