// The mean of many columns over many games, in which every game weighs the same.

export interface MeanColumn<Subject> {
  read: (subject: Subject) => number | undefined;
  /** What its values are shares of: the mean is then the share of all the games. */
  of?: (subject: Subject) => number | undefined;
}

export class ColumnMeans<Subject> {
  games = 0;
  private readonly sums: Float64Array;
  private readonly counts: Float64Array;

  constructor(private readonly columns: readonly MeanColumn<Subject>[]) {
    this.sums = new Float64Array(columns.length);
    this.counts = new Float64Array(columns.length);
  }

  /** Takes in the mean of those who stand on one side of a game, as far as there are any. */
  addGame(subjects: readonly Subject[]): void {
    if (subjects.length === 0) return;
    this.games++;
    this.columns.forEach(({ of, read }, index) => {
      const parts = of && ((subject: Subject) => (read(subject) ?? 0) * (of(subject) ?? 0));
      const value = meanOf(subjects, parts ?? read);
      if (value === null) return;
      this.sums[index] += value;
      this.counts[index] += of ? (meanOf(subjects, of) ?? 0) : 1;
    });
  }

  /** Null where no game had a value. */
  values(): (number | null)[] {
    return Array.from(this.sums, (sum, column) =>
      this.counts[column] > 0 ? sum / this.counts[column] : null,
    );
  }
}

/** Of the values added so far; null without any. */
export class Mean {
  private sum = 0;
  private count = 0;

  add(value: number | null): void {
    if (value === null) return;
    this.sum += value;
    this.count++;
  }

  get value(): number | null {
    return this.count > 0 ? this.sum / this.count : null;
  }
}

/** The mean over those who have a value, null without any. */
export function meanOf<Subject>(
  subjects: readonly Subject[],
  read: (subject: Subject) => number | null | undefined,
): number | null {
  let sum = 0;
  let count = 0;
  for (const subject of subjects) {
    const value = read(subject) ?? Number.NaN;
    if (!Number.isFinite(value)) continue;
    sum += value;
    count++;
  }
  return count > 0 ? sum / count : null;
}
