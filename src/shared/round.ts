// Rounding as every stored number of the app is rounded.

/**
 * Rounds to `decimals` places, exact halves towards plus infinity, for negatives too:
 * `roundTo(-2.5, 0)` is -2.
 */
export function roundTo(value: number, decimals: number): number {
  const scale = 10 ** decimals;
  // Stored text has no -0, to which small negatives would come.
  return Math.round(value * scale) / scale + 0;
}
