// How well each player kept to the rules of team play: boost discipline, rotation, last man, kickoffs,
// camera. Judged from positions, speeds, boost and events alone.

import type { BallTouch } from '../timeline/touches';

/** Shares are fractions, absent when there was nothing to judge. */
export type PlayerCoachStats = {
  pctBoostUsedLowAsSupport?: number;
  pctCheatUnder30?: number;
  pctLastManLeftNet?: number;
  pctBigsAsLastMan?: number;
  pctBigsOnRotation?: number;
  pctTooDeep?: number;
  pctBallsideRotation?: number;
  goalsConcededTracked: number;
  goalsConcededWhileAhead: number;
  kickoffsTaken: number;
  kickoffsWonAsTaker: number;
  kickoffsAsNonTaker: number;
  kickoffHardCheats: number;
  demosTakenLowBoostOppHalf: number;
  demosInflictedAsLastMan: number;
  pctBallcam?: number;
  pctBallcamDefThird?: number;
  shotsBallcamKnown: number;
  shotsWithBallcam: number;
  dodgesAsSupport: number;
  dodgesUpfieldAsSupport: number;
  /** 1v1 only. */
  pctShadowDefence?: number;
  /** 1v1 only. */
  pctOpponentStarved?: number;
};

export type TeamCoachStats = {
  doubleCommitsPerMin: number;
  padDoubleStacksPerMin: number;
  pctBallInOpponentCorners: number;
};

/** Two teammates went for the same ball. */
export interface DoubleCommitHit {
  frame: number;
  team: number;
  /** Who was there first, then who joined. */
  players: [first: number, second: number];
  /** Both came within reach of the ball, or both touched it. */
  via: 'reach' | 'touches';
}

export interface TouchCounts {
  touches: number;
  fifties: number;
  fiftiesWon: number;
}

export interface CoachStats {
  /** In the timeline's order. */
  players: PlayerCoachStats[];
  /** Blue, then orange. */
  teams: TeamCoachStats[];
  touches: BallTouch[];
  doubleCommits: DoubleCommitHit[];
  /** Double commits excused because they kept the ball out of the own net. */
  defensiveScrambles: DoubleCommitHit[];
  /** In the timeline's order. */
  touchStats: TouchCounts[];
}
