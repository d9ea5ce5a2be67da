// Where a player was in one match: on the field, to the ball and among the teammates.

/**
 * Distances in uu, times in seconds, `pct` fields as fractions.
 * Optional fields are absent when there was nothing to measure.
 */
export type PositioningStats = {
  avgDistanceToBall: number;
  avgDistanceToBallPossession?: number;
  avgDistanceToBallNoPossession?: number;
  avgDistanceToTeammates?: number;
  timeDefensiveThird: number;
  timeNeutralThird: number;
  timeOffensiveThird: number;
  timeDefensiveHalf: number;
  timeOffensiveHalf: number;
  timeBehindBall: number;
  timeInFrontOfBall: number;
  timeMostBack?: number;
  timeMostForward?: number;
  timeClosestToBall?: number;
  timeFarthestFromBall?: number;
  pctDefensiveThird: number;
  pctNeutralThird: number;
  pctOffensiveThird: number;
  pctDefensiveHalf: number;
  pctOffensiveHalf: number;
  pctBehindBall: number;
  timeLevelScore: number;
  pctBehindBallLevelScore?: number;
  /** The halves of the regular playing time. */
  pctBehindBallFirstHalf?: number;
  pctBehindBallSecondHalf?: number;
  pctInFrontOfBall: number;
  pctMostBack?: number;
  pctMostForward?: number;
  pctClosestToBall?: number;
  pctFarthestFromBall?: number;
};
