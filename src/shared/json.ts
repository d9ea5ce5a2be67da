// Takes JSON from files and pages as it comes: it may be cut off, or hold something else than expected.

/** Undefined when the text is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** An empty object in place of anything else, so that fields can be asked for. */
export function asObject(value: unknown): Record<string, unknown> {
  return isObject(value) ? value : {};
}
