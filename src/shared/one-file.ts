// Whether two looks at a file, by its path and while it is open, were at the same one.
import type { BigIntStats } from 'node:fs';

/**
 * On Windows 11, some versions of Node tell a drive's whole number when they are asked by path, and only its lower half
 * of a file that is open.
 */
export function isOneFile(a: BigIntStats, b: BigIntStats): boolean {
  return a.ino === b.ino && BigInt.asUintN(32, a.dev) === BigInt.asUintN(32, b.dev);
}
