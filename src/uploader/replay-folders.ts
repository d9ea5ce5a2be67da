// Which folders replays are read from: the one that the player chose, or those the game saves into. The analysis
// and the uploads both follow it; it works without a key and with uploads switched off.
import { oneDriveRootsFromEnv } from '../game/documents-folders';
import { defaultReplayDir, type GameFolderInput } from '../game/game-folders';
import type { KnownDocumentsFolder } from '../game/known-documents';
import { ReplayFolderScout } from '../game/replay-folder-scout';
import { Listeners } from '../shared/listeners';
import { oneAtATime } from '../shared/one-at-a-time';
import { counted } from '../shared/wording';

export interface ReplayFoldersDeps {
  /** Where the game's folders may lie. */
  search: GameFolderInput;
  /** Documents as the registry has it; Windows alone has one. */
  readKnownDocuments?: () => Promise<KnownDocumentsFolder | null>;
  /** Adds a line to the player's activity list. */
  note: (message: string) => void;
  /** Whether new replays are being uploaded as they come. */
  isWatching?: () => boolean;
}

export interface ReplayFolderState {
  /** The main folder: the chosen one, or the one with the newest replay. Empty until `start` has found it. */
  replayDir: string;
  /** Whether the app found the folder itself. */
  replayDirAuto: boolean;
  /** Every folder to read replays from, the main one first. They need not exist. */
  replayDirs: string[];
  /** Every folder in which replays were looked for. */
  replayLookedIn: string[];
  /** The folders of `replayDirs` that were counted; null when missing or unreadable. */
  replayFolders: { folder: string; replays: number | null }[];
  /** Holds replays while the chosen folder has none. */
  replayFoundElsewhere?: string;
}

/** Where the game's folders are searched for on this computer, outside test launches. */
export function gameFolderSearch(env: NodeJS.ProcessEnv, documentsDir: string | null): GameFolderInput {
  return {
    documentsDir,
    userProfile: env.USERPROFILE || env.HOME || '',
    oneDriveRoots: oneDriveRootsFromEnv(env),
  };
}

export class ReplayFolders {
  private readonly scout = new ReplayFolderScout();
  private readonly listeners = new Listeners<ReplayFolderState>();
  private chosen?: string;
  private dirs: string[] = [];
  /** No folder of the game was found yet: `dirs` has the one where it would save replays. */
  private isGuess = true;
  private lookedIn: string[] = [];
  private counts = new Map<string, number | null>();
  /** The game's folders, the offered one first, while the chosen folder has no replays. */
  private offered: string[] = [];
  private documents?: KnownDocumentsFolder | null;
  private lastLook = '';
  private timer?: NodeJS.Timeout;
  private stopped = false;

  constructor(private readonly deps: ReplayFoldersDeps) {}

  get state(): ReplayFolderState {
    return {
      replayDir: this.dirs[0] ?? '',
      replayDirAuto: this.chosen === undefined,
      replayDirs: [...this.dirs],
      replayLookedIn: this.chosen === undefined ? [...this.lookedIn] : [this.chosen],
      replayFolders: this.dirs.flatMap(folder => {
        const replays = this.counts.get(folder.toLowerCase());
        return replays === undefined ? [] : { folder, replays };
      }),
      replayFoundElsewhere: this.offered[0],
    };
  }

  /** Undefined until Windows has answered, null when it has nothing to say. */
  get knownDocuments(): KnownDocumentsFolder | null | undefined {
    return this.documents;
  }

  /** Where the game's folders are looked for. */
  get search(): GameFolderInput {
    return { ...this.deps.search, knownDocuments: this.documents?.dir };
  }

  /** Answers how to stop listening. */
  onChange(listener: (state: ReplayFolderState) => void): () => void {
    return this.listeners.add(listener);
  }

  /** Ends once the folders are known; from then on they are looked at again every `everyMs`. */
  async start(chosen: string | undefined, everyMs: number): Promise<void> {
    this.chosen = chosen;
    void this.askWindows();
    if (chosen === undefined) await this.follow();
    else this.moveTo([chosen]);
    if (this.stopped) return;
    this.timer = setInterval(() => void this.check(), everyMs);
    this.timer.unref();
    void this.check();
  }

  stop(): void {
    this.stopped = true;
    clearInterval(this.timer);
  }

  /** Takes over the saved choice, which the other app may have changed. */
  async reload(chosen: string | undefined): Promise<void> {
    if (chosen === this.chosen) return;
    this.chosen = chosen;
    this.offered = [];
    if (chosen !== undefined) this.moveTo([chosen]);
    await this.check();
  }

  choose(folder: string): void {
    this.chosen = folder;
    this.offered = [];
    this.deps.note(`Replay folder changed to ${folder}`);
    this.moveTo([folder]);
    void this.check();
  }

  /** Back to the game's folders, the one that holds the replays first. */
  useFoundElsewhere(): void {
    const [found] = this.offered;
    if (found === undefined) return;
    this.deps.note(`Replay folder: ${found} (found automatically: it has your replays).`);
    this.chosen = undefined;
    const dirs = this.offered;
    this.offered = [];
    this.moveTo(dirs);
    void this.check();
  }

  /** Looks at the disk again. */
  readonly check = oneAtATime(() => this.look());

  /** Never fails: what was known before still stands. */
  private async look(): Promise<void> {
    try {
      if (this.chosen === undefined) await this.follow();
      else await this.tryChosen(this.chosen);
      await this.count();
    } catch {}
  }

  /** Follows the game to the folder into which it saved the newest replay. */
  private async follow(): Promise<void> {
    const { allReplayDirs, lookedIn } = await this.scout.resolve(this.search);
    const isFound = allReplayDirs.length > 0;
    const dirs = isFound ? allReplayDirs : [this.defaultDir()];
    const mayMove = this.isGuess || (await this.scout.replayCount(dirs[0])) !== undefined;
    if (this.stopped || this.chosen !== undefined) return;
    this.lookedIn = lookedIn;
    if (isFound) this.isGuess = false;
    if (sameFolders(dirs, this.dirs) || !mayMove) return;
    if (isFound && this.dirs.length > 0 && dirs[0] !== this.dirs[0]) {
      const use = this.deps.isWatching?.() ? `watching ${dirs[0]}` : `using ${dirs[0]} for your replays`;
      this.deps.note(`Now ${use} (found automatically: it has your newest replay).`);
    }
    this.moveTo(dirs);
  }

  /** Offers the game's own folder when the chosen one has no replays and that one does. */
  private async tryChosen(chosen: string): Promise<void> {
    let offered: string[] = [];
    if (!(await this.scout.replayCount(chosen))) {
      const { replayDirs, allReplayDirs } = await this.scout.resolve(this.search);
      const [found] = replayDirs;
      const isElsewhere = found !== undefined && !sameFolders([found], [chosen]);
      if (isElsewhere && (await this.scout.replayCount(found))) offered = allReplayDirs;
    }
    if (this.stopped || this.chosen !== chosen || offered[0] === this.offered[0]) return;
    this.offered = offered;
    if (offered.length > 0) {
      this.deps.note(`The replay folder you chose has no replays, but ${offered[0]} has some.`);
    }
    this.tell();
  }

  private async count(): Promise<void> {
    const counts = new Map<string, number | null>();
    const folders: string[] = [];
    for (const folder of [...this.dirs, ...this.state.replayLookedIn]) {
      if (counts.has(folder.toLowerCase())) continue;
      folders.push(folder);
      counts.set(folder.toLowerCase(), (await this.scout.replayCount(folder)) ?? null);
    }
    if (this.stopped) return;
    const [main] = this.dirs.map(dir => dir.toLowerCase());
    // The player may have moved Documents to another drive.
    if (typeof this.counts.get(main) === 'number' && counts.get(main) === null) void this.askWindows();
    this.noteLook(folders, counts);
    const changed = this.dirs.some(dir => {
      const key = dir.toLowerCase();
      return counts.get(key) !== this.counts.get(key);
    });
    this.counts = counts;
    if (changed) this.tell();
  }

  /** Tells when a folder comes into being, gets its first replay or loses its last, not every new replay. */
  private noteLook(folders: string[], counts: Map<string, number | null>): void {
    const states = folders.map(folder => {
      const replays = counts.get(folder.toLowerCase()) ?? null;
      if (replays === null) return { folder, kind: 'missing', text: 'not there' };
      if (replays === 0) return { folder, kind: 'empty', text: 'no replays' };
      return { folder, kind: 'replays', text: counted(replays, 'replay') };
    });
    const look = JSON.stringify([states.map(({ folder, kind }) => [folder, kind]), this.dirs]).toLowerCase();
    if (look === this.lastLook) return;
    this.lastLook = look;
    const lookedIn = states.map(({ folder, text }) => `${folder} (${text})`).join('; ');
    this.deps.note(`Looked for replays in: ${lookedIn}. Watching: ${this.dirs.join('; ')}.`);
  }

  /** Windows' own setting can take seconds to read, so it joins the search when it comes. */
  private async askWindows(): Promise<void> {
    const documents = (await this.deps.readKnownDocuments?.().catch(() => null)) ?? null;
    this.documents = documents;
    if (!documents || this.stopped) return;
    const from =
      documents.from === 'USERPROFILE'
        ? "your profile's Documents: Windows' setting couldn't be read"
        : `from Windows' ${documents.from} setting`;
    const isThere = (await this.scout.replayCount(documents.dir)) !== undefined;
    this.deps.note(
      `Documents folder: ${documents.dir} (${from}${isThere ? '' : "; that folder isn't there"}).`,
    );
    await this.check();
  }

  /** Of a Documents folder on a drive that is away, only the registry knows. */
  private defaultDir(): string {
    const { documentsDir, userProfile, platform } = this.deps.search;
    return defaultReplayDir(this.documents?.dir ?? documentsDir ?? null, userProfile, platform);
  }

  private moveTo(dirs: string[]): void {
    this.dirs = dirs;
    this.tell();
  }

  private tell(): void {
    if (!this.stopped) this.listeners.tell(this.state);
  }
}

/** Letter case makes no other folder. */
function sameFolders(a: string[], b: string[]): boolean {
  return JSON.stringify(a).toLowerCase() === JSON.stringify(b).toLowerCase();
}
