// Where a player was in one match: on the field, to the ball and among the teammates.
import { THIRD_Y, upfield } from '../../shared/field';
import { distance } from '../timeline/body-math';
import type { MatchTimeline } from '../timeline/timeline';
import type { CountedPlay } from './counted-play';
import type { PositionRanks } from './position-ranks';
import { measuredShare, share } from './stat-math';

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
  /** Without the seconds that lead to a goal. */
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

export function positioningStats(
  timeline: MatchTimeline,
  play: CountedPlay,
  ranks: PositionRanks,
  player: number,
): PositioningStats {
  return {
    ...distances(timeline, play, player),
    ...fieldTimes(timeline, play, player),
    ...behindBall(timeline, play, player),
    ...rankTimes(ranks, player),
  };
}

function distances(timeline: MatchTimeline, play: CountedPlay, player: number) {
  const { dt, countdown, ballHitTeam, players } = timeline;
  const car = players[player];
  const teammates = players.filter(other => other !== car && other.team === car.team);
  let movingTime = 0;
  let ballSum = 0;
  let ownTime = 0;
  let ownSum = 0;
  let theirTime = 0;
  let theirSum = 0;
  let teammateTime = 0;
  let teammateSum = 0;
  const frames = play.framesOf[player];
  for (let i = 0; i < frames.length; i++) {
    const frame = frames[i];
    const step = dt[frame];
    const toBall = distance(car, play.ball, frame);
    if (ballHitTeam[frame] === car.team) {
      ownTime += step;
      ownSum += toBall * step;
    } else if (ballHitTeam[frame] >= 0) {
      theirTime += step;
      theirSum += toBall * step;
    }
    if (countdown[frame]) continue;

    movingTime += step;
    ballSum += toBall * step;
    let present = 0;
    let toTeammates = 0;
    for (let k = 0; k < teammates.length; k++) {
      if (!teammates[k].present[frame]) continue;
      present++;
      toTeammates += distance(car, teammates[k], frame);
    }
    if (present === 0) continue;
    teammateTime += step;
    teammateSum += (toTeammates / present) * step;
  }
  return {
    avgDistanceToBall: share(ballSum, movingTime),
    avgDistanceToBallPossession: measuredShare(ownSum, ownTime),
    avgDistanceToBallNoPossession: measuredShare(theirSum, theirTime),
    avgDistanceToTeammates: measuredShare(teammateSum, teammateTime),
  };
}

function fieldTimes({ dt, players }: MatchTimeline, play: CountedPlay, player: number) {
  const { team, y } = players[player];
  let defensiveThird = 0;
  let offensiveThird = 0;
  let neutralThird = 0;
  let defensiveHalf = 0;
  let offensiveHalf = 0;
  for (const frame of play.framesOf[player]) {
    const step = dt[frame];
    const ownY = upfield(team, y[frame]);
    if (ownY < -THIRD_Y) defensiveThird += step;
    else if (ownY > THIRD_Y) offensiveThird += step;
    else neutralThird += step;
    if (ownY < 0) defensiveHalf += step;
    else offensiveHalf += step;
  }
  const seconds = play.secondsOf[player];
  return {
    timeDefensiveThird: defensiveThird,
    timeNeutralThird: neutralThird,
    timeOffensiveThird: offensiveThird,
    timeDefensiveHalf: defensiveHalf,
    timeOffensiveHalf: offensiveHalf,
    pctDefensiveThird: share(defensiveThird, seconds),
    pctNeutralThird: share(neutralThird, seconds),
    pctOffensiveThird: share(offensiveThird, seconds),
    pctDefensiveHalf: share(defensiveHalf, seconds),
    pctOffensiveHalf: share(offensiveHalf, seconds),
  };
}

/** Seconds remaining at half-time. */
const HALF_TIME_CLOCK = 150;

function behindBall(timeline: MatchTimeline, play: CountedPlay, player: number) {
  const { dt, live, clock, players } = timeline;
  const overtimeFrame = timeline.overtimeFrame ?? timeline.frameCount;
  const { team, y } = players[player];
  let behind = 0;
  let inFront = 0;
  let levelTime = 0;
  let openTime = 0;
  let openBehind = 0;
  let firstHalfTime = 0;
  let firstHalfBehind = 0;
  let secondHalfTime = 0;
  let secondHalfBehind = 0;
  for (const frame of play.framesOf[player]) {
    const step = dt[frame];
    const behindStep = upfield(team, y[frame]) < upfield(team, play.ball.y[frame]) ? step : 0;
    behind += behindStep;
    inFront += step - behindStep;
    if (play.level[frame]) {
      levelTime += step;
      // Who concedes was mostly in front of the ball just before: that follows from the goal, not the other way.
      if (!play.beforeGoal[frame]) {
        openTime += step;
        openBehind += behindStep;
      }
    }
    if (!live[frame] || frame >= overtimeFrame) continue;
    if (clock[frame] > HALF_TIME_CLOCK) {
      firstHalfTime += step;
      firstHalfBehind += behindStep;
    } else {
      secondHalfTime += step;
      secondHalfBehind += behindStep;
    }
  }
  const seconds = play.secondsOf[player];
  return {
    timeBehindBall: behind,
    timeInFrontOfBall: inFront,
    timeLevelScore: levelTime,
    pctBehindBall: share(behind, seconds),
    pctInFrontOfBall: share(inFront, seconds),
    pctBehindBallLevelScore: measuredShare(openBehind, openTime),
    pctBehindBallFirstHalf: measuredShare(firstHalfBehind, firstHalfTime),
    pctBehindBallSecondHalf: measuredShare(secondHalfBehind, secondHalfTime),
  };
}

function rankTimes(ranks: PositionRanks, player: number) {
  const ranked = ranks.seconds[player];
  if (ranked === 0) return {};
  return {
    timeMostBack: ranks.mostBack[player],
    timeMostForward: ranks.mostForward[player],
    timeClosestToBall: ranks.closestToBall[player],
    timeFarthestFromBall: ranks.farthestFromBall[player],
    pctMostBack: ranks.mostBack[player] / ranked,
    pctMostForward: ranks.mostForward[player] / ranked,
    pctClosestToBall: ranks.closestToBall[player] / ranked,
    pctFarthestFromBall: ranks.farthestFromBall[player] / ranked,
  };
}
