// A thread that reads replays. When its work is done it stays for a while, for whoever has a replay to read next.
import type { Worker } from 'node:worker_threads';
import { type JobResult, NO_MORE_JOBS, type ReplayJob, TIDY_AFTER_MS, WORKER_READY } from './replay-jobs';

/** Whom a thread works for. */
export interface ThreadUser {
  hear(message: JobResult | typeof WORKER_READY): void;
  /** The thread is gone, or as good as gone. */
  lose(reason: string): void;
}

/** All that haven't ended. */
const threads = new Set<ReplayThread>();

/**
 * Whether the process can end its threads. A thread that ends waits for what the compiler still does for it in the
 * background. When that needs memory which only the thread could free, both wait for ever, and with them every
 * thread that ends later, and the process. Seen in Electron 25; since Node 24 none waits. A thread that has rested a
 * moment has freed its memory.
 */
export function canEndThreads(): boolean {
  return [...threads].every(thread => thread.restedMs >= 5 * TIDY_AFTER_MS);
}

export class ReplayThread {
  private isReady = false;
  private user: ThreadUser | null = null;
  private restsSince = Number.POSITIVE_INFINITY;
  private endTimer?: NodeJS.Timeout;

  /** One that has nothing to do and runs this code, or else a new one. */
  static take(code: unknown, start: () => Worker, user: ThreadUser): ReplayThread {
    const free = [...threads].find(thread => thread.code === code && thread.isReady && thread.restedMs >= 0);
    const thread = free ?? new ReplayThread(code, start());
    thread.serve(user);
    return thread;
  }

  private constructor(
    private readonly code: unknown,
    private readonly worker: Worker,
  ) {
    threads.add(this);
    worker
      .on('message', message => {
        this.isReady = true;
        this.user?.hear(message);
      })
      .on('messageerror', error => this.lose(error.message))
      .on('error', error => this.lose(error.message))
      .on('exit', exitCode => {
        clearTimeout(this.endTimer);
        threads.delete(this);
        this.lose(`exited with code ${exitCode}`);
      });
  }

  private lose(reason: string): void {
    this.isReady = false;
    this.user?.lose(reason);
  }

  /** Tells the new user that it is ready as soon as it is. */
  private serve(user: ThreadUser): void {
    clearTimeout(this.endTimer);
    this.user = user;
    this.restsSince = Number.POSITIVE_INFINITY;
    this.worker.ref();
    if (this.isReady) queueMicrotask(() => this.user === user && user.hear(WORKER_READY));
  }

  get restedMs(): number {
    return performance.now() - this.restsSince;
  }

  work(job: ReplayJob): void {
    this.worker.postMessage(job);
  }

  /** Without work for so long, it ends by itself, or is ended when it doesn't. */
  rest(restMs: number, endTimeoutMs: number): void {
    this.user = null;
    this.restsSince = performance.now();
    // Neither keeps a process that has nothing else to do.
    this.worker.unref();
    this.endTimer = setTimeout(() => {
      this.isReady = false;
      this.worker.postMessage(NO_MORE_JOBS);
      this.endTimer = setTimeout(() => this.stop(), endTimeoutMs).unref();
    }, restMs).unref();
  }

  /** In the midst of its work. */
  stop(): void {
    this.user = null;
    this.isReady = false;
    this.restsSince = Number.POSITIVE_INFINITY;
    void this.worker.terminate();
  }
}
