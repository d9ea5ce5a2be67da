// What a worker does with one replay file, and what it answers.
import type { StatsOptions } from '../stats/match-stats';
import type { MatchAnalysis } from '../timeline/match-analysis';
import type { MatchTrack } from '../timeline/match-track';

export interface ReplayJob {
  filePath: string;
  /** Absent for the full analysis, the only result that is kept on disk. */
  kind?: 'track' | 'playback' | 'cone' | 'setup';
  /** The SHA-256 the file must still have, for work on a replay that is already analysed. */
  expectHash?: string;
  /** For kind "setup" only. */
  setup?: SetupRequest;
  stats?: StatsOptions;
}

/** A mechanic attempt to rebuild in the game's training editor. */
export interface SetupRequest {
  /** The attempt's timeline frame. */
  frame: number;
  player: number;
  /** The attempt is an aerial: its setup lies before the take-off. */
  flight: boolean;
}

/** Carries an `error` or what the job's kind asked for. */
export interface JobResult {
  filePath: string;
  size: number;
  mtimeMs: number;
  /** Lower-case hexadecimal SHA-256 of the file; "" when its bytes were never read. */
  hash: string;
  /** From the bytes read to the work done; 0 for an earlier failure. */
  parseMs: number;
  analysis?: MatchAnalysis;
  track?: MatchTrack;
  playback?: unknown;
  cone?: unknown;
  setup?: unknown;
  /** One line. */
  error?: string;
}
