// Checks of what others wrote: saved files, the page, other programs. Each holds for any value at all.

/** A text, of at most that many characters or of that form. */
export function isText(value: unknown, form: number | RegExp = Number.POSITIVE_INFINITY): value is string {
  if (typeof value !== 'string') return false;
  return typeof form === 'number' ? value.length <= form : form.test(value);
}

export function isWithin(value: unknown, min: number, max = Number.MAX_VALUE): value is number {
  return typeof value === 'number' && value >= min && value <= max;
}

export function isWhole(value: unknown, min = 0, max = Number.MAX_SAFE_INTEGER): value is number {
  return Number.isInteger(value) && isWithin(value, min, max);
}

export function isIntegerOrNull(value: unknown): value is number | null {
  return value === null || Number.isInteger(value);
}

export function isNumberOrNull(value: unknown): value is number | null {
  return value === null || Number.isFinite(value);
}

/** One of a fixed list, such as the names of the ranks. */
export function isOneOf<const Choice>(value: unknown, choices: readonly Choice[]): value is Choice {
  return (choices as readonly unknown[]).includes(value);
}
