// Looks once a day whether there is a newer version of the app than the one that runs.
import type { LatestJson } from './latest-version';
import { isNewer } from './version';

const FIRST_CHECK_MS = 10_000;
const CHECK_EVERY_MS = 24 * 60 * 60_000;
const FETCH_TIMEOUT_MS = 10_000;

export interface VersionStatus {
  /** There when a newer version was found. */
  update?: { version: string };
}

export interface VersionCheckDeps {
  running: string;
  fetchLatest: (signal: AbortSignal) => Promise<LatestJson>;
  /** Adds a line to the player's activity list. */
  note: (text: string) => void;
  onChanged: (status: VersionStatus) => void;
}

export class VersionCheck {
  current: VersionStatus = {};
  private timer: NodeJS.Timeout | undefined;
  private isStopped = false;

  constructor(private readonly deps: VersionCheckDeps) {}

  start(): void {
    this.checkAfter(FIRST_CHECK_MS);
  }

  stop(): void {
    this.isStopped = true;
    clearTimeout(this.timer);
  }

  private checkAfter(ms: number): void {
    if (this.isStopped) return;
    this.timer = setTimeout(() => void this.check().then(() => this.checkAfter(CHECK_EVERY_MS)), ms).unref();
  }

  /** What an earlier check has found stays when this one fails. */
  private async check(): Promise<void> {
    const signal = AbortSignal.timeout(FETCH_TIMEOUT_MS);
    try {
      const { veldane } = await this.deps.fetchLatest(signal);
      const version = isNewer(veldane, this.deps.running) ? veldane : undefined;
      if (version === this.current.update?.version) return;
      this.current = version ? { update: { version } } : {};
      this.deps.onChanged(this.current);
    } catch (error) {
      const reason = signal.aborted ? 'timed out' : failureReason(error);
      this.deps.note(`Couldn't check for a new version of Veldane (${reason}). It will try again tomorrow.`);
    }
  }
}

/** Other messages may hold addresses, which a player has no use for. */
function failureReason(error: unknown): string {
  const { message, name } = error as Error;
  return /^(?:HTTP \d+|too large|not a latest\.json)$/.test(message) ? message : name;
}
