// The statistics of one match: every player's, both teams' and where everybody was.

import type { Team } from '../timeline/timeline';
import type { BoostStats } from './boost-stats';
import type { PlayerCoachStats, TeamCoachStats } from './coach-stats';
import type { MovementStats } from './movement-stats';
import type { PositioningStats } from './positioning-stats';

export interface StatsOptions {
  /** Count the seconds before the first touch of a kickoff too. Default true. */
  includeKickoff?: boolean;
  /** Count everything from countdown to goal celebration, or only while the ball is live. Default "match". */
  timeBasis?: 'match' | 'live';
  /** Leave out the coach statistics. Default false. */
  skipCoach?: boolean;
}

/** The scoreboard and what follows from it. `shootingPct` is a fraction. */
export type CoreStats = {
  score: number;
  goals: number;
  assists: number;
  saves: number;
  shots: number;
  shootingPct: number;
  /** 1 for the best player of the winning team, else 0. */
  mvp: number;
  demos: number;
  demosTaken: number;
  shotsAgainst: number;
  goalsAgainst: number;
  goalsAgainstWhileLastDefender: number;
  touches: number;
  fifties: number;
  fiftiesWon: number;
};

/** The groups that depend on which frames count. */
export interface TimedStats {
  /** Seconds on the field. */
  timePlayed: number;
  boost: BoostStats;
  movement: MovementStats;
  positioning: PositioningStats;
}

export interface PlayerMatchStats extends TimedStats {
  /** As the timeline's player. */
  key: string;
  name: string;
  team: Team;
  isBot: boolean;
  /** The player who recorded the replay. */
  isMe: boolean;
  core: CoreStats;
  coach?: PlayerCoachStats;
  /** The same measured over live play only. */
  live?: TimedStats;
}

export interface TeamMatchStats {
  team: Team;
  goals: number;
  playerCount: number;
  /** The players' groups combined; empty for a team without players. */
  core: Partial<CoreStats>;
  boost: Partial<BoostStats>;
  movement: Partial<MovementStats>;
  positioning: Partial<PositioningStats>;
  pctBallInDefensiveHalf: number;
  pctBallInOffensiveHalf: number;
  /** Seconds in which the team had touched the ball last. */
  timePossession: number;
  pctPossession: number;
  coach?: TeamCoachStats;
}

/** Seconds spent in each cell of the field's grid, row by row from the own goal. */
export interface Heatmap {
  cols: number;
  rows: number;
  cells: number[];
}

export interface MatchStats {
  /** In the timeline's order. */
  players: PlayerMatchStats[];
  /** Blue, then orange. */
  teams: TeamMatchStats[];
  /** Players and teams see their own goal in the first row, the ball's map has blue's there. */
  heatmaps: { players: Heatmap[]; teams: Heatmap[]; ball: Heatmap };
  /** Per player, the pickups from each boost pad, seen by the player's team. */
  padCounts: number[][];
}
