// The player's own choices for the coach, in one small file. Every question reads it anew.
import { readFileSync, renameSync } from 'node:fs';
import { writeAtomic } from '../../../shared/atomic-write';
import { asObject, isObject, parseJson } from '../../../shared/json';
import { isTier, type Tier } from '../../stats/ranks';
import { readViewerSettings, type ViewerSettings } from './viewer-settings';

interface SavedSettings {
  myIdentities?: unknown;
  /** The one account that earlier releases kept. */
  primaryIdentity?: unknown;
  declinedIdentities?: unknown;
  lossSpecificTips?: unknown;
  matchesWithReplayOnly?: unknown;
  myRank?: unknown;
  viewer?: unknown;
}

export class CoachSettings {
  constructor(private readonly file: string) {}

  /** The accounts the player chose as their own, or null without a choice. */
  getMyIdentities(): string[] | null {
    const { myIdentities, primaryIdentity } = this.read();
    if (myIdentities === undefined && typeof primaryIdentity === 'string') return [primaryIdentity];
    return Array.isArray(myIdentities) ? texts(myIdentities) : null;
  }

  setMyIdentities(keys: string[]): void {
    this.change(saved => ({ ...saved, myIdentities: keys, primaryIdentity: undefined }));
  }

  /** The accounts that the player said are not their own. */
  getDeclinedIdentities(): string[] {
    return texts(this.read().declinedIdentities);
  }

  setDeclinedIdentities(keys: string[]): void {
    this.change(saved => ({ ...saved, declinedIdentities: keys }));
  }

  /** Whether tips are only for habits that are worse in lost games than in won ones. */
  getLossSpecificTips(): boolean {
    return this.read().lossSpecificTips === true;
  }

  setLossSpecificTips(on: boolean): void {
    this.change(saved => ({ ...saved, lossSpecificTips: on === true }));
  }

  getMatchesWithReplayOnly(): boolean {
    return this.read().matchesWithReplayOnly !== false;
  }

  setMatchesWithReplayOnly(on: boolean): void {
    this.change(saved => ({ ...saved, matchesWithReplayOnly: on === true }));
  }

  getMyRank(teamSize: number): Tier | null {
    const rank = asObject(this.read().myRank)[teamSize];
    return isTier(rank) ? rank : null;
  }

  setMyRank(teamSize: number, rank: Tier | null): void {
    if (rank !== null && !isTier(rank)) throw new Error(`unknown rank "${rank}"`);
    this.change(saved => ({
      ...saved,
      myRank: { ...asObject(saved.myRank), [teamSize]: rank ?? undefined },
    }));
  }

  getViewerSettings(): ViewerSettings {
    return readViewerSettings(this.read().viewer);
  }

  setViewerSettings(viewer: ViewerSettings): void {
    this.change(saved => ({ ...saved, viewer }));
  }

  /** Whatever can't be read has its default. */
  private read(): SavedSettings {
    try {
      return asObject(parseJson(readFileSync(this.file, 'utf8')));
    } catch {
      return {};
    }
  }

  private change(edit: (saved: SavedSettings) => SavedSettings): void {
    const settings = edit(this.readToChange());
    if (!writeAtomic(this.file, JSON.stringify(settings, null, 2))) throw this.inUse();
  }

  /** Unlike `read`, never takes settings that are there for none: they would be overwritten. */
  private readToChange(): SavedSettings {
    try {
      const saved = parseJson(readFileSync(this.file, 'utf8'));
      if (isObject(saved)) return saved;
      renameSync(this.file, `${this.file}.broken-${Date.now()}`);
      return {};
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
      throw this.inUse();
    }
  }

  private inUse(): Error {
    return new Error(`could not save ${this.file} (file in use)`);
  }
}

function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : [];
}
