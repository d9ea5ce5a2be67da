// The memory of the module: one replay at a time takes it from the bottom up, then all of it is free again. So
// whatever a variable holds on to is gone with its replay, and is made anew for the next one.

/** The address behind everything that is allocated. */
export function heapTop(): usize {
  const top = heap.alloc(0);
  heap.free(top);
  return top;
}

/** Enlarges the memory to reach `lastByte` and no further, where the allocator would double it. */
export function growMemory(lastByte: usize): bool {
  const missing = <i64>lastByte + 64 - ((<i64>memory.size()) << 16);
  return missing <= 0 || memory.grow(<i32>((missing + 0xffff) >> 16)) >= 0;
}
