// Tells whoever listens how the analysis stands: a change at once, the progress of a scan only now and then.
import { Listeners } from '../../shared/listeners';
import { clamp } from '../../shared/numbers';
import type { AnalysisStatus } from '../answers/analysis-status';

export class StatusNews {
  private readonly listeners = new Listeners<AnalysisStatus>();
  private timer: NodeJS.Timeout | undefined;
  private lastAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly status: () => AnalysisStatus,
    /** The least time between two reports of progress. */
    private readonly progressMs: number,
    private readonly now: () => number,
  ) {}

  /** Answers how to stop listening. */
  listen(listener: (status: AnalysisStatus) => void): () => void {
    return this.listeners.add(listener);
  }

  tell(): void {
    this.stop();
    this.lastAt = this.now();
    const status = this.status();
    this.listeners.tell(status);
  }

  /** When its time has come, and never in the turn of the work that it tells of. */
  tellSoon(): void {
    // The clock may have been set back meanwhile.
    const wait = clamp(this.lastAt + this.progressMs - this.now(), 0, this.progressMs);
    this.timer ??= setTimeout(() => this.tell(), wait).unref();
  }

  stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
