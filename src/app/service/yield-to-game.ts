// The game comes first: during a match no replay is read, and while the game is open one at a time.
import os from 'node:os';
import type { ScanControl } from '../../analysis/library/scan/worker-pool';
import { isLinux } from '../../shared/platform';
import type { AnalysisStatus } from '../answers/analysis-status';

/** What the player is doing in the game. */
export interface GameActivitySource {
  readonly state: 'not-running' | 'running' | 'in-match';
  /** Answers how to stop listening. */
  onChange(listener: () => void): () => void;
}

/** How the priority of this process, and of the worker threads in it, is read and set. */
export interface ProcessPriority {
  get(): number;
  set(priority: number): void;
}

// On Linux a lowered priority can't be raised again, and the limit of workers does the main part.
const ownPriority: ProcessPriority | undefined = isLinux()
  ? undefined
  : { get: () => os.getPriority(), set: priority => os.setPriority(priority) };

const WORKERS = { 'not-running': Number.POSITIVE_INFINITY, running: 1, 'in-match': 0 };

export class YieldToGame {
  private scanning = false;
  /** From before it was lowered. */
  private normalPriority: number | undefined;

  constructor(
    private readonly game: GameActivitySource | undefined,
    private readonly priority = ownPriority,
  ) {}

  /** How many replays the scan may read at once, as the game goes. */
  get control(): ScanControl | undefined {
    const { game } = this;
    return game && { limit: () => WORKERS[game.state], onChange: listener => game.onChange(listener) };
  }

  /** Calls back whenever the game changes what the running scan may do. */
  onChange(listener: () => void): void {
    this.game?.onChange(() => {
      if (!this.scanning) return;
      this.applyPriority();
      listener();
    });
  }

  /** Between scans the game changes nothing. */
  setScanning(scanning: boolean): void {
    this.scanning = scanning;
    this.applyPriority();
  }

  get yielding(): AnalysisStatus['yielding'] {
    if (!this.scanning || !this.game || this.game.state === 'not-running') return undefined;
    return this.game.state === 'in-match' ? 'paused' : 'slow';
  }

  private applyPriority(): void {
    const { priority } = this;
    if (!priority) return;
    try {
      if (this.yielding && this.normalPriority === undefined) {
        this.normalPriority = priority.get();
        priority.set(os.constants.priority.PRIORITY_BELOW_NORMAL);
      } else if (!this.yielding && this.normalPriority !== undefined) {
        const normal = this.normalPriority;
        this.normalPriority = undefined;
        priority.set(normal);
      }
    } catch {
      // The system refuses: the limit of workers does the main part.
    }
  }
}
