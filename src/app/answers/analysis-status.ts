// How the analysis of the player's replays stands: what the sidebar and the App & data page tell of it.
import type { ScanReason } from '../../analysis/library/scan/scan-tally';

export interface AnalysisStatus {
  /** The main replay folder; empty before one is known. */
  folder: string;
  /** Replay files found, and how many of them are dealt with. */
  total: number;
  done: number;
  /** Grows whenever a page may have something else to show. */
  changes: number;
  /** Matches that can be shown. */
  analyzed: number;
  /** Replays that can't be read. */
  failed: number;
  running: boolean;
  /** While replays are read: how many of how many. */
  parsed?: number;
  toParse?: number;
  /** Why replays are read. */
  reason?: ScanReason;
  replays?: 'missing' | 'empty';
  error?: string;
  /** ISO 8601, UTC. */
  lastScanAt?: string;
  /** New replays of the last scan; absent when one of them couldn't be read. */
  lastNew?: number;
  gameLogs?: { found: boolean; dir: string | null };
  /** Since this time (ISO 8601, UTC) the game saves replays that can't be read yet. */
  patchDaySince?: string;
  /** Replays that can't be read for another reason. */
  patchDayOther?: number;
  /** The analysis leaves the computer to the game: all of it during a match. */
  yielding?: 'paused' | 'slow';
  /** The player's name. */
  me?: string;
  /** Matches are there, and in none of them is it known who the player is. */
  playerUnknown?: true;
  /** Matches shown as an older engine saw them, until they are read again or for good. */
  stale?: number;
  keptAfterFailure?: number;
}
