import { describe, expect, it } from 'vitest';
import { scrubNames } from './scrub-names';

describe('scrubNames', () => {
  it.each([
    ['whole words in any capitals', 'ANN passed to Ann.', ['ann'], 'a player passed to a player.'],
    ['no part of a longer word', 'Annual goal by xAnn and Ann2', ['Ann'], 'Annual goal by xAnn and Ann2'],
    ['the longest name first', 'goal by Ann Lee', ['Ann', 'Ann Lee'], 'goal by a player'],
    ['no short or wordless names', 'ab -=- 1', ['ab', '-=-'], 'ab -=- 1'],
    ['names that look like patterns', 'by (a+)+$ and aaa', ['(a+)+$'], 'by a player and aaa'],
    ['letters beyond the Latin ones', 'гол ИВАН, не Иваныч', ['Иван'], 'гол a player, не Иваныч'],
  ])('replaces %s', (_, text, names, scrubbed) => expect(scrubNames(text, names)).toBe(scrubbed));
});
