// How long something has taken lately.

const KEPT = 120;

export class RecentTimes {
  /** The middle one in ms, NaN before the first. */
  median = Number.NaN;
  private readonly times: number[] = [];

  add(ms: number): void {
    this.times.push(ms);
    if (this.times.length > KEPT) this.times.shift();
    const sorted = this.times.toSorted((a, b) => a - b);
    this.median = sorted[sorted.length >> 1];
  }
}
