// Numbers that pages compare over all matches. The library holds analyses packed, and to unpack thousands of them
// takes seconds: so each match is read once, when it is analysed, and what was read is saved with it.
import { inTurns } from '../../shared/in-turns';
import { sha256 } from '../../shared/sha256';
import type { MatchAnalysis } from './match-analysis';

type Numbers = Float64Array | Uint8Array;
type NumbersType<Of extends Numbers> = {
  new (length: number): Of;
  new (buffer: ArrayBufferLike, start: number, length: number): Of;
  BYTES_PER_ELEMENT: number;
};

/** By subject. */
export type Kept = Record<string, Numbers>;

const KEPT = Symbol('kept numbers');

/** What one subject reads of a match: columns of numbers, with a row for each player, team or whatever it counts. */
export class KeptNumbers<Of extends Numbers = Float64Array> {
  private readonly subject: string;

  /** Whoever changes what is read raises `ENGINE_VERSION`, as for any other part of an analysis. */
  constructor(
    name: string,
    readonly columns: readonly string[],
    private readonly read: (match: MatchAnalysis) => (number | null | undefined)[][],
    private readonly type = Float64Array as unknown as NumbersType<Of>,
  ) {
    // Numbers that were saved under other columns are never taken for these.
    this.subject = `${name} ${sha256(columns.join()).slice(0, 8)}`;
  }

  /** Column after column; not a number where there was nothing to measure. */
  of(match: MatchAnalysis): Of {
    const kept = keptOf(match);
    const known = kept[this.subject];
    if (known instanceof this.type) return known;
    // Saved numbers come as bytes.
    const numbers = known
      ? new this.type(known.buffer, known.byteOffset, known.byteLength / this.type.BYTES_PER_ELEMENT)
      : this.inColumns(this.read(match));
    kept[this.subject] = numbers;
    return numbers;
  }

  /** Null where there was nothing to measure, and for no row. */
  at(match: MatchAnalysis, column: number, row: number | null): number | null {
    const numbers = this.of(match);
    const rows = numbers.length / this.columns.length;
    if (row === null || row >= rows) return null;
    const number = numbers[column * rows + row];
    return Number.isNaN(number) ? null : number;
  }

  /** Reads what isn't kept yet, as of matches that an earlier release analysed, before it holds up a walk. */
  async prepare(matches: Iterable<MatchAnalysis>): Promise<void> {
    for await (const match of inTurns(matches)) this.of(match);
  }

  private inColumns(rows: readonly (number | null | undefined)[][]): Of {
    const numbers = new this.type(rows.length * this.columns.length);
    for (const [row, values] of rows.entries()) {
      for (const [column, value] of values.entries()) {
        numbers[column * rows.length + row] = value ?? Number.NaN;
      }
    }
    return numbers;
  }
}

/** All that was read of a match so far. A changed copy of the match has nothing of it. */
export function keptOf(match: MatchAnalysis): Kept {
  return (match as { [KEPT]?: Kept })[KEPT] ?? keep(match, {});
}

export function keep(match: MatchAnalysis, numbers: Kept): Kept {
  Object.defineProperty(match, KEPT, { value: numbers });
  return numbers;
}
