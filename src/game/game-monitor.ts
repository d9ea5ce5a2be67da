// Follows whether the game runs and whether a match is on, and tells the rest of the app when that changes.
import { Listeners } from '../shared/listeners';
import { gamePids } from './game-process';

export type GameActivity = 'not-running' | 'running' | 'in-match';

const POLL_MS = 15_000;

export interface GameMonitorDeps {
  /** Looks for the game's processes now. */
  findGame: () => Promise<readonly number[]>;
  /** Adds a line to the player's activity list. */
  note: (text: string) => void;
}

export class GameMonitor {
  private readonly deps: GameMonitorDeps;
  private readonly listeners = new Listeners<GameActivity>();
  private current: GameActivity = 'not-running';
  private running = false;
  private inMatch = false;
  private failed = false;
  private timer: NodeJS.Timeout | undefined;
  private check: Promise<void> | undefined;
  /** When somebody else last saw whether the game runs, on the process's own clock. */
  private reportedAt = Number.NEGATIVE_INFINITY;

  constructor(deps: Partial<GameMonitorDeps> = {}) {
    this.deps = { findGame: gamePids, note: () => {}, ...deps };
  }

  get state(): GameActivity {
    return this.current;
  }

  /** The last look failed. `state` then says that the game doesn't run, and nobody knows. */
  get checkFailed(): boolean {
    return this.failed;
  }

  /** Answers how to stop listening. */
  onChange(listener: (activity: GameActivity) => void): () => void {
    return this.listeners.add(listener);
  }

  start(): void {
    if (this.timer) return;
    this.timer = setInterval(() => {
      // A program that starts can make the game stutter, and a match tells by itself that the game runs.
      if (!this.inMatch && performance.now() - this.reportedAt >= POLL_MS) void this.poll();
    }, POLL_MS).unref();
    void this.poll();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  /** Looks for the game now. Never fails: see `checkFailed`. */
  poll(): Promise<void> {
    this.check ??= this.look().finally(() => {
      this.check = undefined;
    });
    return this.check;
  }

  /** Somebody else has seen whether the game runs. */
  report(running: boolean): void {
    this.reportedAt = performance.now();
    this.failed = false;
    this.running = running;
    this.publish();
  }

  setInMatch(inMatch: boolean): void {
    this.inMatch = inMatch;
    this.publish();
  }

  private async look(): Promise<void> {
    try {
      this.running = (await this.deps.findGame()).length > 0;
      this.failed = false;
    } catch (error) {
      if (!this.failed) {
        this.deps.note(
          `Couldn't check whether Rocket League is running (${(error as Error).message}); analysis runs at full speed until it can.`,
        );
      }
      this.running = false;
      this.failed = true;
    }
    this.publish();
  }

  private publish(): void {
    const next = this.inMatch ? 'in-match' : this.running ? 'running' : 'not-running';
    if (next === this.current) return;
    this.current = next;
    this.listeners.tell(next);
  }
}
