// The stored analysis of one replay: what the cache keeps and every analysis screen reads.
import type { MechanicsReport } from '../mechanics/mechanics-report';
import type { StatsOptions } from '../stats/counted-play';
import type { MatchHeatmaps, PlayerMatchStats, TeamMatchStats } from '../stats/match-stats';
import type { PlayerSettings, Team } from '../timeline/timeline';
import type { AccountabilityReport } from './accountability-report';
import type { MatchMeta } from './match-meta';

/** What an analysis needs to know of a replay file besides its bytes. */
export interface AnalysisInput {
  fileName: string;
  /** Lower-case hexadecimal SHA-256 of the file. */
  fileHash: string;
  /** The file's modification time in ms, for a replay that doesn't say when it was saved. */
  fallbackTime?: number;
  stats?: StatsOptions;
}

export interface MatchAnalysis {
  engineVersion: number;
  /** Of the search for mechanics, whether it found any or not; absent in analyses by older engines. */
  mechanicsVersion?: number;
  meta: MatchMeta;
  /** In the timeline's order: a player index everywhere is a position in this list. */
  players: PlayerMatchStats[];
  /** Blue, then orange. */
  teams: TeamMatchStats[];
  /** Per player, the pickups from each boost pad, seen by the player's team. */
  padCounts: number[][];
  /** Per player. */
  settings: PlayerSettings[];
  gameTimeline?: GameTimelineSummary;
  /** Absent for a mode that is not analysed further. */
  mechanics?: MechanicsReport;
  accountability?: AccountabilityReport;
  /** Packed while the library holds the match, and unpacked at every reading. */
  heatmaps: MatchHeatmaps;
  /** What the player should know about the quality of this analysis. */
  warnings: string[];
  /** Optional parts that failed and are left out. */
  moduleWarnings?: ModuleWarning[];
  /** The name of a game mode that is not analysed further. */
  unsupportedMode?: string;
}

export type AnalysisModule = 'gameTimeline' | 'track' | 'accountability' | 'mechanics';

export interface ModuleWarning {
  module: AnalysisModule;
  /** One line without names or account ids of the match's players. */
  message: string;
}

/** A moment of a match. */
export interface ClockMark {
  /** Played seconds: countdowns, waiting kickoffs, goal replays and pauses don't count. */
  t: number;
  /** As the game shows it: the seconds remaining, or minus those played in overtime. */
  clock: number;
}

export interface GameEvent extends ClockMark {
  kind: 'goal' | 'shot' | 'save' | 'assist' | 'demo';
  player: number | null;
  /** Demolitions only. */
  victim?: number;
  team: Team;
}

/** A match's events on the axis of played seconds. */
export interface GameTimelineSummary {
  duration: number;
  /** When the game's clock came to each whole minute. */
  minutes: ClockMark[];
  /** The played second in which it began, and its length on the game's clock. */
  overtime?: { from: number; seconds: number };
  events: GameEvent[];
  /** Per player, the stretches [from, to] with the car on the field. */
  lifeSpans: [from: number, to: number][][];
}
