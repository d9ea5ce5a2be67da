// What a player did over time, against the rules of good team play.
import { BOOST_BURN_PER_SECOND, THIRD_Y, upfield } from '../../shared/field';
import { groundDistance } from '../timeline/body-math';
import type { MatchTimeline, TimelinePlayer } from '../timeline/timeline';
import { COACH } from './coach-rules';
import { framesWith } from './counted-play';
import { withoutStandIns } from './stand-ins';
import { measuredShare } from './stat-math';
import { SUPPORT, type TeamRoles } from './team-roles';

/** Fractions, absent when there was nothing to judge. */
export type CoachHabits = {
  /** Of all boost spent. */
  pctBoostUsedLowAsSupport?: number;
  /** Of the time as support outside the own third. */
  pctCheatUnder30?: number;
  /** Of the time as last man. */
  pctLastManLeftNet?: number;
  pctTooDeep?: number;
  /** Of the time rotating back. */
  pctBallsideRotation?: number;
  pctBallcam?: number;
  pctBallcamDefThird?: number;
  /** Of the time with both players on the field of a 1v1. */
  pctShadowDefence?: number;
  /** Of a 1v1's time in the opponent's half. */
  pctOpponentStarved?: number;
};

export function coachHabits(
  timeline: MatchTimeline,
  roles: TeamRoles,
  duellists: readonly TimelinePlayer[],
  player: number,
): CoachHabits {
  const frames = framesWith(timeline.live, timeline.players[player].present);
  const boost = heldBoost(timeline.players[player].boost);
  return {
    ...supportBoost(timeline, roles, player, frames, boost),
    ...positions(timeline, roles, player, frames, boost),
    ...ballCamera(timeline, player, frames),
    ...duel(timeline, duellists, player, frames),
  };
}

/** The last known level at every frame, NaN before the first. */
function heldBoost(boost: Float32Array): Float32Array {
  const held = boost.slice();
  for (let frame = 1; frame < held.length; frame++) {
    if (Number.isNaN(held[frame])) held[frame] = held[frame - 1];
  }
  return held;
}

/** A tank that shows less than this has nothing left to spend. */
const SPENDABLE_BOOST = 0.4;

function supportBoost(
  { dt, players }: MatchTimeline,
  roles: TeamRoles,
  player: number,
  frames: Int32Array,
  boost: Float32Array,
) {
  const { team, y, boosting } = players[player];
  const role = roles.role[player];
  let spent = 0;
  let spentLow = 0;
  let upField = 0;
  let upFieldLow = 0;
  for (const frame of frames) {
    const step = dt[frame];
    if (boosting[frame] && boost[frame] > SPENDABLE_BOOST) {
      const burnt = BOOST_BURN_PER_SECOND * step;
      spent += burnt;
      if (role[frame] === SUPPORT && boost[frame] < COACH.lowSupportBoost) spentLow += burnt;
    }
    if (role[frame] === SUPPORT && upfield(team, y[frame]) >= -THIRD_Y) {
      upField += step;
      if (boost[frame] < COACH.cheatBoost) upFieldLow += step;
    }
  }
  return {
    pctBoostUsedLowAsSupport: measuredShare(spentLow, spent),
    pctCheatUnder30: measuredShare(upFieldLow, upField),
  };
}

function positions(
  { dt, ball, ballHitTeam, players }: MatchTimeline,
  roles: TeamRoles,
  player: number,
  frames: Int32Array,
  boost: Float32Array,
) {
  const { team, x, y, vy } = players[player];
  const role = roles.role[player];
  const lastMan = roles.lastMan[player];
  let time = 0;
  let tooDeep = 0;
  let asLastMan = 0;
  let leftNet = 0;
  let rotating = 0;
  let ballside = 0;
  for (const frame of frames) {
    const step = dt[frame];
    time += step;
    if (!role[frame]) continue;

    const ownY = upfield(team, y[frame]);
    const ballY = upfield(team, ball.y[frame]);
    if (lastMan[frame]) {
      asLastMan += step;
      const shouldStay =
        ballY < -THIRD_Y || ballHitTeam[frame] === 1 - team || boost[frame] < COACH.lastManBoost;
      if (ownY > -THIRD_Y && ballY < 0 && shouldStay) leftNet += step;
    }
    if (ownY < COACH.tooDeepY && (!lastMan[frame] || ballY > 0)) tooDeep += step;

    const rotatingBack = ownY > ballY && upfield(team, vy[frame]) < -COACH.rotatingSpeed;
    if (rotatingBack && Math.abs(ball.x[frame]) >= COACH.ballsideX) {
      rotating += step;
      if (x[frame] * Math.sign(ball.x[frame]) > COACH.ballsideX) ballside += step;
    }
  }
  return {
    pctLastManLeftNet: measuredShare(leftNet, asLastMan),
    pctTooDeep: measuredShare(tooDeep, time),
    pctBallsideRotation: measuredShare(ballside, rotating),
  };
}

function ballCamera({ dt, players }: MatchTimeline, player: number, frames: Int32Array) {
  const { team, y, ballcam } = players[player];
  let known = 0;
  let on = 0;
  let defKnown = 0;
  let defOn = 0;
  for (const frame of frames) {
    if (ballcam[frame] < 0) continue;
    const step = dt[frame];
    const onStep = ballcam[frame] * step;
    known += step;
    on += onStep;
    if (upfield(team, y[frame]) >= -THIRD_Y) continue;
    defKnown += step;
    defOn += onStep;
  }
  return { pctBallcam: measuredShare(on, known), pctBallcamDefThird: measuredShare(defOn, defKnown) };
}

/** The two players of a 1v1; in any other match nobody. */
export function duellistsOf({ live, players }: MatchTimeline): TimelinePlayer[] {
  const stays = players.map(car => ({ car, timePlayed: framesWith(live, car.present).length }));
  const duellists = withoutStandIns(stays).map(({ car }) => car);
  return duellists.length === 2 && duellists[0].team !== duellists[1].team ? duellists : [];
}

/** Shadow defence is goal-side, falling back and at the right distance. */
function duel(
  { dt, ball, players }: MatchTimeline,
  duellists: readonly TimelinePlayer[],
  player: number,
  frames: Int32Array,
) {
  const car = players[player];
  const opponent = duellists.find(other => other !== car);
  if (!opponent || !duellists.includes(car)) return {};

  let together = 0;
  let shadowing = 0;
  let inTheirHalf = 0;
  let starving = 0;
  for (const frame of frames) {
    if (!opponent.present[frame]) continue;
    const step = dt[frame];
    together += step;
    const ownY = upfield(car.team, car.y[frame]);
    const toBall = groundDistance(car, ball, frame);
    if (
      ownY < upfield(car.team, ball.y[frame]) &&
      upfield(car.team, car.vy[frame]) < 0 &&
      toBall >= COACH.shadowMin &&
      toBall <= COACH.shadowMax &&
      groundDistance(opponent, ball, frame) < toBall
    ) {
      shadowing += step;
    }
    if (ownY <= 0) continue;
    inTheirHalf += step;
    if (opponent.boost[frame] < COACH.starveBoost) starving += step;
  }
  return {
    pctShadowDefence: measuredShare(shadowing, together),
    pctOpponentStarved: measuredShare(starving, inTheirHalf),
  };
}
