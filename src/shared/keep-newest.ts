// Maps that remember only so many things.

/** Drops the oldest entries beyond a limit, and answers them. Setting a key again makes it no newer. */
export function keepNewest<Key, Value>(map: Map<Key, Value>, limit: number): Value[] {
  const dropped: Value[] = [];
  for (const [key, value] of map) {
    if (map.size <= limit) break;
    map.delete(key);
    dropped.push(value);
  }
  return dropped;
}
