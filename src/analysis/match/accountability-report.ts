// Who had which part in the goals of a match, as it is stored with the match.
import type { Team } from '../timeline/timeline';

/** In the order in which they are listed everywhere. */
export const MISTAKE_TYPES = [
  'double-commit',
  'lost-fifty',
  'ahead-of-ball',
  'low-boost-last-man',
  'demoed',
] as const;

export type MistakeType = (typeof MISTAKE_TYPES)[number];

export interface AccountabilityReport {
  /** Per player of the match. */
  players: PlayerAccountability[];
  /** By time. */
  goals: JudgedGoal[];
  saves: CreditedSave[];
}

export interface PlayerAccountability {
  /** By time. */
  mistakes: AccountabilityMistake[];
  /** Of what the player's side answers for, 0 to 1; null when it conceded nothing. A side's shares add up to 1. */
  blame: number | null;
  /** Of what the player's side earned, 0 to 1; null when it neither scored nor saved. */
  credit: number | null;
  /** 0 to 100; 50 is a game with nothing either way. */
  rating: number;
}

/** Times are in seconds since the replay's first frame, clocks are the game's. */
export interface AccountabilityMistake {
  type: MistakeType;
  t: number;
  clock: number;
  /** More for one that led to a goal. */
  weight: number;
  /** The other one of a double commit, who won the 50/50, or who made the demolition. */
  other?: number;
  /** The goal against that the mistake helped. */
  goalT?: number;
  goalClock?: number;
}

export interface JudgedGoal {
  t: number;
  clock: number;
  /** The side that scored. */
  team: Team;
  scorer: number | null;
  /** Of each defender who was there. The points add up to 1. */
  blame: GoalShare<MistakeType>[];
  /** Of each player of the side that scored. The points add up to 1. */
  credit: GoalShare<CreditedPlay>[];
}

export type CreditedPlay = 'goal' | 'assist' | 'fifty';

export interface GoalShare<Reason> {
  player: number;
  points: number;
  /** None for a share that the whole side has alike. */
  reasons: Reason[];
}

interface CreditedSave {
  t: number;
  clock: number;
  player: number;
}
