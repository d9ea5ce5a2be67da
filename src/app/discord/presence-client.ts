// Finds the Discord that runs on this computer, whenever there is one, and shows it the player's latest activity.
import { Listeners } from '../../shared/listeners';
import type { DiscordActivity } from './activity';
import { Conversation } from './conversation';

export type PresenceClientState =
  | 'off'
  | 'connecting'
  /** Discord isn't open. The client looks again later. */
  | 'waiting'
  | 'ready'
  /** Discord doesn't know the app, and is not asked again before the next launch. */
  | 'refused';

/** Discord takes no more. */
const SEND_INTERVAL_MS = 15_000;
/** The waits between two looks for Discord, the last of them again and again. */
const RETRY_MS = [15_000, 30_000, 60_000, 120_000, 300_000];
/** So much shorter or longer is each of them. */
const JITTER = 0.2;

export interface PresenceClientDeps {
  /** The app's id with Discord. */
  clientId: string;
  /** Where Discord may listen. */
  endpoints: readonly string[];
  log: (line: string) => void;
}

export class PresenceClient {
  private current: PresenceClientState = 'off';
  private readonly listeners = new Listeners();
  private conversation: Conversation | undefined;
  /** Counts the looks for Discord, so that one which was given up does nothing more. */
  private looks = 0;
  private failures = 0;
  private retryTimer: NodeJS.Timeout | undefined;
  private sendTimer: NodeJS.Timeout | undefined;
  private isRefused = false;
  private wanted: DiscordActivity | null = null;
  /** What Discord shows, as JSON. */
  private shown = 'null';
  /** On the process's own clock. Discord's patience outlives a connection. */
  private sentAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly deps: PresenceClientDeps) {}

  get state(): PresenceClientState {
    return this.current;
  }

  onState(listener: () => void): void {
    this.listeners.add(listener);
  }

  start(): void {
    if (this.current !== 'off') return;
    if (this.isRefused) this.setState('refused');
    else void this.lookForDiscord();
  }

  /** Looks for Discord now rather than later. */
  kick(): void {
    if (this.current === 'waiting') void this.lookForDiscord();
  }

  /** Null shows nothing. Of several activities in a short time, Discord hears the last. */
  setActivity(activity: DiscordActivity | null): void {
    this.wanted = activity;
    this.flush();
  }

  /** Settles once Discord shows nothing any more, or doesn't listen. */
  async stop(): Promise<void> {
    const { conversation } = this;
    this.looks++;
    this.conversation = undefined;
    clearTimeout(this.retryTimer);
    this.stopSending();
    this.setState('off');
    await conversation?.sayGoodbye();
  }

  private setState(state: PresenceClientState): void {
    if (state === this.current) return;
    this.current = state;
    this.listeners.tell();
  }

  private async lookForDiscord(): Promise<void> {
    const look = ++this.looks;
    clearTimeout(this.retryTimer);
    this.setState('connecting');
    for (const endpoint of this.deps.endpoints) {
      const hasAnswered = await this.talkTo(endpoint);
      if (hasAnswered || look !== this.looks) return;
    }
    this.waitForDiscord();
  }

  /** Answers whether Discord was there, be it that it knows the app or not. */
  private talkTo(endpoint: string): Promise<boolean> {
    const { clientId, log } = this.deps;
    return new Promise(resolve => {
      const conversation = new Conversation(endpoint, clientId, {
        log,
        onReady: () => {
          this.failures = 0;
          this.shown = 'null';
          log('ready');
          resolve(true);
          this.setState('ready');
          this.flush();
        },
        onEnd: (reason, isRefused) => {
          if (conversation === this.conversation) this.onEnd(reason, isRefused);
          resolve(isRefused);
        },
      });
      this.conversation = conversation;
    });
  }

  private onEnd(reason: string, isRefused: boolean): void {
    const wasReady = this.current === 'ready';
    this.conversation = undefined;
    this.stopSending();
    if (isRefused) {
      this.isRefused = true;
      this.deps.log(`refused by Discord (${reason}); not tried again this session`);
      this.setState('refused');
    } else if (wasReady) {
      this.deps.log(`connection lost (${reason})`);
      this.waitForDiscord();
    }
  }

  private waitForDiscord(): void {
    const wait = RETRY_MS[Math.min(this.failures++, RETRY_MS.length - 1)];
    const factor = 1 - JITTER + 2 * JITTER * Math.random();
    this.retryTimer = setTimeout(() => void this.lookForDiscord(), wait * factor).unref();
    this.setState('waiting');
  }

  private flush(): void {
    if (this.current !== 'ready') return;
    const activity = JSON.stringify(this.wanted);
    const wait = this.sentAt + SEND_INTERVAL_MS - performance.now();
    if (activity === this.shown) {
      this.stopSending();
    } else if (wait > 0) {
      this.sendTimer ??= setTimeout(() => {
        this.sendTimer = undefined;
        this.flush();
      }, wait).unref();
    } else {
      this.conversation?.show(this.wanted);
      this.shown = activity;
      this.sentAt = performance.now();
    }
  }

  private stopSending(): void {
    clearTimeout(this.sendTimer);
    this.sendTimer = undefined;
  }
}
