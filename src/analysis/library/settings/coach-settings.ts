// The player's own choices for the coach, in one small file. Every question reads it anew.
import { asObject } from '../../../shared/json';
import { fieldsForm, SavedFile } from '../../../shared/saved-file';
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
  private readonly file: SavedFile<SavedSettings>;

  constructor(path: string) {
    this.file = new SavedFile(
      path,
      fieldsForm<SavedSettings>(fields => fields),
    );
  }

  /** The accounts the player chose as their own; null without a choice, undefined while it can't be read. */
  getMyIdentities(): string[] | null | undefined {
    const { saved, state } = this.file.look();
    if (state === 'busy') return undefined;
    const { myIdentities, primaryIdentity } = saved;
    if (myIdentities === undefined && typeof primaryIdentity === 'string') return [primaryIdentity];
    return Array.isArray(myIdentities) ? texts(myIdentities) : null;
  }

  /** Saves also the accounts that are not the player's: both choices or neither. */
  setMyIdentities(keys: string[], declined: string[]): void {
    this.file.change(saved => ({
      ...saved,
      myIdentities: keys,
      primaryIdentity: undefined,
      declinedIdentities: declined,
    }));
  }

  /** The accounts that the player said are not their own. */
  getDeclinedIdentities(): string[] {
    return texts(this.file.read().declinedIdentities);
  }

  setDeclinedIdentities(keys: string[]): void {
    this.file.change(saved => ({ ...saved, declinedIdentities: keys }));
  }

  /** Whether tips are only for habits that are worse in lost games than in won ones. */
  getLossSpecificTips(): boolean {
    return this.file.read().lossSpecificTips === true;
  }

  setLossSpecificTips(on: boolean): void {
    this.file.change(saved => ({ ...saved, lossSpecificTips: on === true }));
  }

  getMatchesWithReplayOnly(): boolean {
    return this.file.read().matchesWithReplayOnly !== false;
  }

  setMatchesWithReplayOnly(on: boolean): void {
    this.file.change(saved => ({ ...saved, matchesWithReplayOnly: on === true }));
  }

  getMyRank(teamSize: number): Tier | null {
    const rank = asObject(this.file.read().myRank)[teamSize];
    return isTier(rank) ? rank : null;
  }

  setMyRank(teamSize: number, rank: Tier | null): void {
    if (rank !== null && !isTier(rank)) throw new Error(`unknown rank "${rank}"`);
    this.file.change(saved => ({
      ...saved,
      myRank: { ...asObject(saved.myRank), [teamSize]: rank ?? undefined },
    }));
  }

  getViewerSettings(): ViewerSettings {
    return readViewerSettings(this.file.read().viewer);
  }

  setViewerSettings(viewer: ViewerSettings): void {
    this.file.change(saved => ({ ...saved, viewer }));
  }
}

function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.filter(entry => typeof entry === 'string') : [];
}
