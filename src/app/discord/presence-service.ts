// Shows on the player's Discord profile what they do in the app, as long as they want that.
import { join } from 'node:path';
import { Listeners } from '../../shared/listeners';
import { fieldsForm, SavedFile } from '../../shared/saved-file';
import { activityLines, discordActivity, type PlayerDoes } from './activity';
import type { PresenceClient } from './presence-client';
import type { PresenceView } from './presence-view';

const MAX_FILE_BYTES = 4096;

export interface PresenceServiceDeps {
  /** The folder of the player's choice. */
  dir: string;
  /** Absent in a build that Discord doesn't know. */
  client?: PresenceClient;
  /** Where the button on the profile leads; an empty text for no button. */
  buttonUrl: string;
  log: (line: string) => void;
}

export class PresenceService {
  private readonly file: SavedFile<{ enabled: boolean }>;
  private enabled: boolean;
  private isStarted = false;
  private player: PlayerDoes = {
    windowOpen: false,
    tab: undefined,
    inMatch: false,
    replayAlerts: true,
    customMapLoaded: false,
    analyzing: false,
  };
  /** Since when something shows, in ms: Discord counts the time from there. */
  private since: number | undefined;
  private readonly listeners = new Listeners<PresenceView>();

  constructor(private readonly deps: PresenceServiceDeps) {
    const form = fieldsForm(({ enabled }) => ({ enabled: enabled !== false }), {
      maxBytes: MAX_FILE_BYTES,
      oneLine: true,
    });
    this.file = new SavedFile(join(deps.dir, 'presence.json'), form);
    this.enabled = this.file.read().enabled;
    deps.client?.onState(() => this.tell());
  }

  view(): PresenceView {
    const { client } = this.deps;
    const state = this.enabled && client ? client.state : undefined;
    const told = state === 'ready' || state === 'refused' ? state : 'waiting';
    return { available: client !== undefined, enabled: this.enabled, status: state ? told : 'off' };
  }

  /** Answers how to stop listening. */
  onChanged(listener: (view: PresenceView) => void): () => void {
    return this.listeners.add(listener);
  }

  start(): void {
    this.isStarted = true;
    if (this.enabled) this.deps.client?.start();
    this.update();
  }

  async stop(): Promise<void> {
    this.isStarted = false;
    await this.deps.client?.stop();
  }

  setEnabled(on: boolean): PresenceView {
    if (on === this.enabled) return this.view();
    this.enabled = on;
    this.file.tryChange(
      () => ({ enabled: on }),
      reason =>
        this.deps.log(
          `Discord presence: couldn't save the switch${reason}; it applies until Veldane closes.`,
        ),
    );
    if (this.isStarted && on) this.deps.client?.start();
    if (!on) void this.deps.client?.stop();
    this.update();
    this.tell();
    return this.view();
  }

  /** Takes in what has changed about the player. */
  set(change: Partial<PlayerDoes>): void {
    const opens = change.windowOpen === true && !this.player.windowOpen;
    this.player = { ...this.player, ...change };
    // Who comes back to the app may just have opened Discord.
    if (opens && this.enabled && this.isStarted) this.deps.client?.kick();
    this.update();
  }

  private update(): void {
    const { buttonUrl, client } = this.deps;
    if (!client || !this.isStarted) return;
    const lines = this.enabled ? activityLines(this.player) : undefined;
    this.since = lines && (this.since ?? Date.now());
    client.setActivity(lines && this.since ? discordActivity(lines, this.since, buttonUrl) : null);
  }

  private tell(): void {
    const view = this.view();
    this.listeners.tell(view);
  }
}
