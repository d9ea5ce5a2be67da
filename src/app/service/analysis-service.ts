// Stands between the pages and the library: which replay folders are read, when they are scanned, and how that
// goes. One scan runs at a time; whatever asks for one meanwhile shares a single further pass.
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename } from 'node:path';
import type { ReplayLibrary } from '../../analysis/library/library';
import { readReplayHeader } from '../../analysis/library/scan/replay-header';
import type { FolderScanCounts, ScanFailure, ScanProgress } from '../../analysis/library/scan/scan-tally';
import type { UnsavedMatch } from '../../analysis/library/sources/match-sources';
import { Listeners } from '../../shared/listeners';
import { displayPath } from '../../shared/profile-path';
import type { AnalysisStatus } from '../views/analysis-status';
import { meName } from '../views/identities';
import { type FailedReplay, FailedReplays, type HeaderReader } from './failed-replays';
import { distinctFolders, folderSet, includesFolder, isSameFolder } from './folder-list';
import { FolderWatches, folderExists, type WatchFolder } from './folder-watches';
import { StatusNews } from './status-news';
import { type GameActivitySource, type ProcessPriority, YieldToGame } from './yield-to-game';

export interface AnalysisServiceDeps {
  /** Makes an empty library; each main folder has one of its own. */
  createLibrary: () => ReplayLibrary;
  /** The folder of the saved analyses; clearing deletes it. */
  cacheDir: string;
  game?: GameActivitySource;
  /** Adds a line to the player's activity list. */
  log?: (text: string) => void;
  /** The folder of the game's logs that goes with a replay folder. */
  gameLogDir?: (replayFolder: string) => string | null;
  userProfile?: string;
  now?: () => number;
  watchFolder?: WatchFolder;
  readReplayHeader?: HeaderReader;
  priority?: ProcessPriority;
  waits?: Partial<typeof WAITS>;
}

const WAITS = {
  /** A replay is written in several steps, so a scan starts only after the last change. */
  rescanMs: 10_000,
  /** The least time between two reports of a scan's progress. */
  progressMs: 500,
  lookAgainMs: 30_000,
  /** So long a start looks busy while the saved analyses are still to come. */
  firstLoadMs: 15_000,
};

const CACHE_FOLDER = 'analysis-cache';
/** An unsaved match is looked for among those of the last day. */
const UNSAVED_DAYS = 1;

export class AnalysisService {
  library!: ReplayLibrary;
  /** Resolves once the library has the saved analyses. */
  loaded!: Promise<void>;
  private markLoaded = () => {};
  private readonly deps: AnalysisServiceDeps;
  private readonly waits: typeof WAITS;
  readonly now: () => number;
  private readonly log: (text: string) => void;
  private readonly watches: FolderWatches;
  private readonly yielding: YieldToGame;
  private readonly failedReplayReader: FailedReplays;
  private readonly news: StatusNews;
  private readonly replayListeners = new Listeners<string>();

  /** The main folder first. */
  private folders: string[] = [];
  private status: AnalysisStatus = { folder: '', total: 0, done: 0, analyzed: 0, failed: 0, running: false };
  /** Until the first load, an empty library doesn't mean that there is nothing. */
  private starting = true;
  private readonly startingTimer: NodeJS.Timeout;
  private otherMatches = 0;
  private loadedLibrary: ReplayLibrary | undefined;
  private gameLogs: string | null = null;

  private scanning: Promise<void> | undefined;
  private again = false;
  private cancelled = false;
  private clearing = false;
  private stopped = false;
  /** Why replays aren't analysed in this run. */
  private offReason: string | undefined;
  private rescanTimer: NodeJS.Timeout | undefined;

  private lastFailures: readonly ScanFailure[] = [];
  private lastCounts: readonly FolderScanCounts[] = [];

  constructor(deps: AnalysisServiceDeps) {
    this.deps = deps;
    this.waits = { ...WAITS, ...deps.waits };
    this.now = deps.now ?? Date.now;
    this.log = deps.log ?? (() => {});
    this.news = new StatusNews(() => this.getStatus(), this.waits.progressMs, this.now);
    this.startLibrary();
    this.startingTimer = setTimeout(() => this.endStarting(), this.waits.firstLoadMs).unref();
    this.failedReplayReader = new FailedReplays(deps.readReplayHeader ?? readReplayHeader);
    this.yielding = new YieldToGame(deps.game, deps.priority);
    this.yielding.onChange(() => this.changed());
    this.watches = new FolderWatches(
      {
        onReplay: path => this.replayListeners.tell(path),
        onChange: () => this.rescanSoon(),
        onFolders: () => void this.rescan(),
        log: this.log,
      },
      deps.watchFolder,
      this.waits.lookAgainMs,
    );
  }

  private startLibrary(): void {
    this.library = this.deps.createLibrary();
    this.loaded = new Promise(resolve => {
      this.markLoaded = resolve;
    });
  }

  // ---------- status ----------

  getStatus(): AnalysisStatus {
    const { library, otherMatches } = this;
    const { games } = library;
    const keptAfterFailure = games.staleAfterFailure().length;
    const me = games.size > 0 ? meName(library.identities.getIdentities()) : undefined;
    const { yielding } = this.yielding;
    return {
      ...this.status,
      analyzed: games.size,
      running: this.status.running || this.starting,
      ...(yielding && { yielding }),
      ...(me !== undefined && { me }),
      ...(games.staleCount > 0 && { stale: games.staleCount }),
      ...(keptAfterFailure > 0 && { keptAfterFailure }),
      ...(otherMatches > 0 && { otherMatches }),
    };
  }

  /** Answers how to stop listening, as `onReplayFile` does. */
  onStatus(listener: (status: AnalysisStatus) => void): () => void {
    return this.news.listen(listener);
  }

  /** Hears the full path of every replay that is made, changed or removed. */
  onReplayFile(listener: (path: string) => void): () => void {
    return this.replayListeners.add(listener);
  }

  /** For a change that makes pages ask again. */
  changed(): void {
    this.news.tell();
  }

  private endStarting(): void {
    if (!this.starting) return;
    this.starting = false;
    clearTimeout(this.startingTimer);
    this.changed();
  }

  // ---------- folders ----------

  replayFolders(): string[] {
    return [...this.folders];
  }

  gameLogDir(): string | null {
    return this.gameLogs;
  }

  /** Takes the folders to read replays from, the main one first. Settles when the scan that follows has ended. */
  async setFolders(wanted: readonly string[]): Promise<void> {
    const folders = distinctFolders(wanted);
    const [main] = folders;
    if (main === undefined || this.stopped) return this.scanning;
    const [oldMain] = this.folders;
    // The search for the game's folders leaves out those whose drive is away; their games must stay.
    if (includesFolder(this.folders, main)) {
      for (const folder of this.folders) {
        if (!includesFolder(folders, folder) && !(await folderExists(folder))) folders.push(folder);
      }
    }
    const isSameSet = folderSet(folders) === folderSet(this.folders);
    if (isSameSet && (main === oldMain || (await folderExists(main)))) {
      if (folders.join('|') !== this.folders.join('|')) this.follow(folders);
      return this.status.replays === 'missing' && main !== oldMain ? this.rescan() : this.scanning;
    }
    if (oldMain !== undefined && !isSameFolder(main, oldMain) && !includesFolder(this.folders, main)) {
      this.startLibrary();
    }
    this.follow(folders);
    return this.rescan();
  }

  private follow(folders: string[]): void {
    this.folders = folders;
    void this.watches.follow(folders);
    this.useGameLogs();
    this.status = { ...this.status, folder: folders[0] };
    this.changed();
  }

  private useGameLogs(): void {
    const { gameLogDir, userProfile = '' } = this.deps;
    if (!gameLogDir) return;
    this.gameLogs = this.folders.length > 0 ? gameLogDir(this.folders[0]) : null;
    this.library.sources.setGameLogDir(this.gameLogs);
    const dir = this.gameLogs && displayPath(this.gameLogs, userProfile);
    this.status = {
      ...this.status,
      gameLogs: { found: this.gameLogs !== null && existsSync(this.gameLogs), dir },
    };
  }

  // ---------- scans ----------

  /** Settles when the running scan and the further pass, if any, have ended. */
  rescan(): Promise<void> {
    if (this.stopped || this.clearing) return Promise.resolve();
    if (this.scanning) {
      this.again = true;
      return this.scanning;
    }
    this.scanning = this.runScans().finally(() => {
      this.scanning = undefined;
    });
    return this.scanning;
  }

  private rescanSoon(): void {
    clearTimeout(this.rescanTimer);
    if (this.stopped || this.clearing) return;
    this.rescanTimer = setTimeout(() => void this.rescan(), this.waits.rescanMs).unref();
  }

  private async runScans(): Promise<void> {
    do {
      this.again = false;
      await this.runScan();
    } while (this.again && !this.stopped && !this.clearing);
  }

  private async runScan(): Promise<void> {
    const { library, folders } = this;
    const [main] = folders;
    if (main === undefined) return;
    this.cancelled = false;
    const isOutdated = () => this.cancelled || folderSet(folders) !== folderSet(this.folders);
    try {
      const isMissing = !(await folderExists(main));
      if (!isMissing && !this.offReason) this.beginStatus(main);
      await this.loadSaved(library, folders);
      await this.readMatchSources(library);
      if (isOutdated()) {
        this.status.running = false;
      } else if (this.offReason) {
        this.status = { ...this.status, running: false, error: this.offReason };
      } else if (isMissing) {
        const error = `Replay folder not found: ${main}`;
        this.status = { ...this.status, folder: main, running: false, replays: 'missing', error };
      } else {
        this.changed();
        await this.scan(library, folders, isOutdated);
        if (folderSet(folders) !== folderSet(this.folders)) return;
      }
    } catch (problem) {
      const error = `Couldn't analyze replays: ${(problem as Error).message}`;
      this.status = { ...this.status, running: false, error };
      this.log(error);
    }
    this.changed();
  }

  private beginStatus(folder: string): void {
    const { gameLogs } = this.status;
    const analyzed = this.library.games.size;
    this.status = {
      folder,
      total: 0,
      done: 0,
      analyzed,
      failed: 0,
      running: true,
      ...(gameLogs && { gameLogs }),
    };
  }

  /** What is known shows before any replay is looked at, and without its folder too. */
  private async loadSaved(library: ReplayLibrary, folders: readonly string[]): Promise<void> {
    if (this.loadedLibrary === library) return;
    const { engineUpdated } = await library.loadCache(folders);
    this.loadedLibrary = library;
    if (engineUpdated) this.status.reason = 'engine-updated';
    if (library === this.library) this.markLoaded();
    this.endStarting();
  }

  private async scan(library: ReplayLibrary, folders: string[], isCancelled: () => boolean): Promise<void> {
    this.yielding.setScanning(true);
    const result = await library
      .scan(folders, {
        control: this.yielding.control,
        isCancelled,
        onProgress: progress => this.takeProgress(progress),
      })
      .finally(() => this.yielding.setScanning(false));
    const { total, cached, parsed, failed, newFailed, failures } = result;
    this.lastFailures = failures;
    this.lastCounts = result.folders;
    const patchDay =
      failed > 0 ? await this.failedReplayReader.patchDay(failures, library.games.buildVersions()) : null;
    const { gameLogs } = this.status;
    this.status = {
      folder: this.folders[0],
      total,
      done: cached + parsed + failed,
      analyzed: library.games.size,
      failed,
      running: false,
      lastScanAt: new Date(this.now()).toISOString(),
      ...(newFailed === 0 && { lastNew: parsed }),
      ...(total === 0 && { replays: 'empty' }),
      ...(gameLogs && { gameLogs }),
      ...(result.saveError !== undefined && { error: `Couldn't save the analyses: ${result.saveError}` }),
      ...(patchDay && { patchDaySince: new Date(patchDay.since).toISOString() }),
      ...(patchDay && patchDay.other > 0 && { patchDayOther: patchDay.other }),
    };
    if (parsed + newFailed > 0) {
      const unread = newFailed > 0 ? `, ${newFailed} could not be read` : '';
      this.log(`Analyzed ${parsed} new replay${parsed === 1 ? '' : 's'}${unread}.`);
    }
    await this.readMatchSources(library);
  }

  private takeProgress({ total, done, parsed, failed, toParse, reason }: ScanProgress): void {
    Object.assign(this.status, { total, done, failed, parsed: parsed + failed });
    if (toParse !== undefined) Object.assign(this.status, { toParse, reason });
    if (toParse !== undefined && done === total) this.changed();
    else this.news.tellSoon();
  }

  // ---------- matches without a replay ----------

  /** Takes in what was recorded and logged since. */
  async refreshMatchSources(): Promise<void> {
    if (this.stopped) return;
    await this.readMatchSources(this.library);
    this.changed();
  }

  async unsavedMatch(guid: string): Promise<UnsavedMatch | undefined> {
    await this.refreshMatchSources();
    const recent = this.library.sources.getUnsavedMatches(UNSAVED_DAYS);
    return recent.find(match => match.guid.toLowerCase() === guid.toLowerCase());
  }

  private async readMatchSources(library: ReplayLibrary): Promise<void> {
    try {
      const { logMatches, recorded } = await library.sources.refreshMatchSources();
      if (library === this.library) this.otherMatches = logMatches + recorded;
    } catch (error) {
      this.log(`Couldn't read the recorded matches or game logs: ${(error as Error).message}`);
    }
  }

  // ---------- for the diagnostics ----------

  /** Of the last scan, in the order the folders were read. */
  replayFolderCounts(): FolderScanCounts[] {
    return this.lastCounts.map(counts => ({ ...counts }));
  }

  /** The last scan's unreadable replays, the first `limit` of them with the build that saved them. */
  failedReplays(limit: number): Promise<FailedReplay[]> {
    return this.failedReplayReader.describe(this.lastFailures, limit);
  }

  // ---------- ends ----------

  /** Why replays aren't analysed in this run, if they aren't. */
  get disabledReason(): string | undefined {
    return this.offReason;
  }

  /** Replays are no longer analysed in this run. Saved analyses, folders and watches go on. */
  disable(reason: string): void {
    this.offReason = reason;
    this.cancelled = true;
    this.status = { ...this.status, running: false, error: reason };
    this.log(reason);
    this.changed();
  }

  /** Deletes the saved analyses and analyses every replay again. Answers false when nothing could do that. */
  async clearAnalysisData(): Promise<boolean> {
    if (this.stopped || this.clearing || this.offReason) return false;
    const { cacheDir } = this.deps;
    if (basename(cacheDir) !== CACHE_FOLDER) throw new Error('Unexpected analysis cache folder');
    this.clearing = true;
    this.cancelled = true;
    clearTimeout(this.rescanTimer);
    try {
      await this.scanning;
      // Windows removes nothing that a virus scanner looks at, which is over in a moment.
      await rm(cacheDir, { recursive: true, force: true, maxRetries: 5 });
      this.startLibrary();
      this.useGameLogs();
      this.log('Cleared the saved replay analyses; analyzing your replays again.');
    } finally {
      this.clearing = false;
      this.changed();
      void this.rescan();
    }
    return true;
  }

  /** Settles once the running scan has wound down. */
  async stop(): Promise<void> {
    this.stopped = true;
    this.cancelled = true;
    clearTimeout(this.rescanTimer);
    clearTimeout(this.startingTimer);
    this.news.stop();
    this.watches.close();
    await this.scanning;
  }
}
