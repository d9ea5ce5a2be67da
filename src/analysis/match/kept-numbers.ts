// Numbers that pages compare over all matches. The library holds analyses packed, and to unpack thousands of them
// takes seconds: so each match is read once, when it is analysed, and what was read is saved with it.
import { inTurns } from '../../shared/in-turns';
import { sha256 } from '../../shared/sha256';
import type { MatchAnalysis } from './match-analysis';

/** By subject. */
export type Kept = Record<string, Float64Array>;

const KEPT = Symbol('kept numbers');

/** What one subject reads of a match: some columns of numbers, each with one for every player, or for every team. */
export class KeptNumbers {
  private readonly subject: string;

  /** Whoever changes what is read raises `ENGINE_VERSION`, as for any other part of an analysis. */
  constructor(
    name: string,
    readonly columns: readonly string[],
    private readonly read: (match: MatchAnalysis) => (number | null | undefined)[][],
  ) {
    // Numbers that were saved under other columns are never taken for these.
    this.subject = `${name} ${sha256(columns.join()).slice(0, 8)}`;
  }

  /** Column after column; not a number where there was nothing to measure. */
  of(match: MatchAnalysis): Float64Array {
    const kept = keptOf(match);
    kept[this.subject] ??= inColumns(this.read(match), this.columns.length);
    return kept[this.subject];
  }

  /** One player's number, or one team's; null where there was nothing to measure, or for nobody. */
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
}

/** All that was read of a match so far. A changed copy of the match has nothing of it. */
export function keptOf(match: MatchAnalysis): Kept {
  return (match as { [KEPT]?: Kept })[KEPT] ?? keep(match, {});
}

export function keep(match: MatchAnalysis, numbers: Kept): Kept {
  Object.defineProperty(match, KEPT, { value: numbers });
  return numbers;
}

function inColumns(rows: readonly (number | null | undefined)[][], columns: number): Float64Array {
  const numbers = new Float64Array(rows.length * columns);
  for (const [row, values] of rows.entries()) {
    for (const [column, value] of values.entries()) {
      numbers[column * rows.length + row] = value ?? Number.NaN;
    }
  }
  return numbers;
}
