// The line in which replays wait to be read again for a page. Whoever asked last is looking at the page, so when the
// line gets long, the oldest gives way.

const MAX_WAITING = 3;

/** Asked again a moment later, the work finds a place. */
export class ParseBusyError extends Error {
  override readonly name = 'ParseBusyError';
  readonly code = 'busy';

  constructor() {
    super('busy: other replays are being opened, try again');
  }
}

interface Waiting {
  /** What the work is for. */
  page?: string;
  start: () => void;
  turnAway: (error: ParseBusyError) => void;
}

export class ParseLine {
  private isTaken = false;
  /** The oldest first. */
  private readonly waiting: Waiting[] = [];

  /**
   * Runs the work when it is its turn, one at a time. A page shows one match: what it asked for earlier and still
   * waits is turned away.
   */
  async run<Answer>(work: () => Promise<Answer>, page?: string): Promise<Answer> {
    if (this.isTaken) await this.queue(page);
    this.isTaken = true;
    try {
      return await work();
    } finally {
      const next = this.waiting.shift();
      // The place passes on in the same step: nobody who comes now can slip in between.
      if (next) next.start();
      else this.isTaken = false;
    }
  }

  private queue(page: string | undefined): Promise<void> {
    return new Promise((start, turnAway) => {
      const outdated = this.waiting.findIndex(other => page !== undefined && other.page === page);
      if (outdated >= 0) this.turnAway(outdated);
      this.waiting.push({ page, start, turnAway });
      if (this.waiting.length > MAX_WAITING) this.turnAway(0);
    });
  }

  private turnAway(index: number): void {
    const [waiting] = this.waiting.splice(index, 1);
    waiting.turnAway(new ParseBusyError());
  }
}
