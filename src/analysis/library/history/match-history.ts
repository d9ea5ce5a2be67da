// Writes a history row for every analysed match, so that progress can be told long after the replays are gone.
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { HistoryRow, TrustedTier } from '../../coaching/history-row';
import type { MatchAnalysis } from '../../match/match-analysis';
import type { HistoryStore } from './history-store';

/** Makes the player's row of a match. */
export interface HistoryRowMaker {
  /** What names the row, known without the work of making it. */
  keyOf: (analysis: MatchAnalysis) => Pick<HistoryRow, 'id' | 'engine' | 'card'>;
  /** Null for a match without the player, or of a mode that isn't analysed. */
  rowOf: (
    analysis: MatchAnalysis,
    myKeys: ReadonlySet<string>,
    tier: TrustedTier | null,
  ) => HistoryRow | null;
}

/** What the library knows of its matches. */
export interface HistorySubject {
  games: () => MatchAnalysis[];
  /** The player's accounts; null while that isn't certain, when no row may be written. */
  myKeys: () => ReadonlySet<string> | null;
  trustedTier: (analysis: MatchAnalysis) => TrustedTier | null;
}

export interface HistoryStatus {
  lines: number;
  corrupt: number;
  /** Rows that a newer one of the same match replaces. */
  superseded: number;
  matches: number;
  /** Analyses that no row could be made of. */
  skipped: number;
  error?: string;
}

/** A slice of the backfill ends at whichever comes first, then the event loop has its turn. */
const SLICE_ROWS = 50;
const SLICE_MS = 8;

export class MatchHistory {
  private skipped = 0;
  private filled = false;
  /** All work on the whole history, one after the other. */
  private task: Promise<void> = Promise.resolve();

  constructor(
    private readonly store: HistoryStore,
    private readonly maker: HistoryRowMaker,
    private readonly subject: HistorySubject,
  ) {}

  /** Loads the history and writes, once, the rows it lacks; `gone` are analysed matches without a replay. */
  fill(gone: () => AsyncIterable<MatchAnalysis>): void {
    if (this.filled) return;
    this.task = this.task.then(async () => {
      await this.store.load();
      if (this.filled || !this.store.isLoaded || !this.subject.myKeys()) return;
      this.filled = true;
      await this.backfill(this.subject.games());
      // On a later start, a match without a replay and without a row is one that the player deleted.
      if (!this.store.existedAtLoad) await this.backfill(gone());
      if (this.store.needsCompaction()) await this.store.compact();
    });
  }

  /** Settles when the rows of the matches held at the start are written. */
  ready(): Promise<void> {
    return this.task;
  }

  /** Until the history is loaded this writes nothing: the backfill covers the match. */
  record(analysis: MatchAnalysis): void {
    const myKeys = this.subject.myKeys();
    if (!this.store.isLoaded || !myKeys) return;
    const row = this.rowOf(analysis, myKeys);
    if (row) this.store.append([row]);
  }

  /** Every match's newest row, oldest match first. */
  rows(): HistoryRow[] {
    return this.store.newest();
  }

  status(): HistoryStatus {
    const { error } = this.store;
    return { ...this.store.stats(), skipped: this.skipped, ...(error !== null && { error }) };
  }

  /** Forgets the matches whose replays are gone. Fails when the file can't be emptied. */
  async delete(): Promise<void> {
    const cleared = this.task.then(() => this.store.clear());
    this.task = cleared.then(
      () => this.backfill(this.subject.games()),
      () => {},
    );
    await cleared;
    await this.task;
  }

  private async backfill(analyses: Iterable<MatchAnalysis> | AsyncIterable<MatchAnalysis>): Promise<void> {
    try {
      let rows: HistoryRow[] = [];
      let sliceStart = performance.now();
      for await (const analysis of analyses) {
        const myKeys = this.subject.myKeys();
        if (!myKeys) return;
        const row = this.rowOf(analysis, myKeys);
        if (row) rows.push(row);
        if (rows.length < SLICE_ROWS && performance.now() - sliceStart < SLICE_MS) continue;
        await this.store.appendAsync(rows);
        await nextTurn();
        rows = [];
        sliceStart = performance.now();
      }
      await this.store.appendAsync(rows);
    } catch {
      this.store.error ??= "couldn't build the match history";
    }
  }

  private rowOf(analysis: MatchAnalysis, myKeys: ReadonlySet<string>): HistoryRow | null {
    try {
      if (this.store.has(this.maker.keyOf(analysis))) return null;
      return this.maker.rowOf(analysis, myKeys, this.subject.trustedTier(analysis));
    } catch {
      this.skipped++;
      return null;
    }
  }
}
