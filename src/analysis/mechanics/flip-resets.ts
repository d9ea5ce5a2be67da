// Flip resets: wheels on the ball give the dodge back, and what the player made of it.
import { BALL_RADIUS } from '../../shared/field';
import { distance } from '../timeline/body-math';
import { carAxes } from '../timeline/car-axes';
import type { BallTouch, DodgeReset, MatchTimeline } from '../timeline/timeline';
import type { Attempt } from './attempt';
import { inAir } from './flights';
import { FLIP_AWAY_DIST, FLIP_CONTACT } from './mechanic-rules';
import { attemptOutcome, DRAWN_IN_DIST, type Outcome } from './outcome';
import { isKickoffTouch, isTouchedAround, nextTouch } from './touch-search';

/** uu: a reset lower than this is no mechanic. */
const MIN_Z = 100;
/** Seconds: another player's touch this near makes a reset an accident. */
const ACCIDENTAL_TOUCH = 0.15;
/** Seconds in which a reset may be used. */
const USE_WINDOW = 4;
/** Seconds: touches that follow sooner are the reset's own contact. */
const RESET_CONTACT = 0.15;
/** Seconds until a car that isn't in the air has landed. */
const LANDING_DELAY = 0.1;
/** uu: a flip lower than this and not right at the ball is for the landing. */
const LANDING_FLIP_Z = 300;
/** uu between the centres with the wheels surely on the ball. */
const SURE_CONTACT_DIST = BALL_RADIUS + 140;

export function detectFlipResets(timeline: MatchTimeline): Attempt[] {
  return ballResets(timeline)
    .filter(reset => !isAccidental(timeline, reset))
    .map(reset => {
      const { player, frame, ballDistance, pose } = reset;
      const { usedBy, usedAt, to, outcome } = useOf(timeline, reset);
      return {
        id: 'X1',
        player,
        frame,
        from: frame,
        to,
        success: outcome.result === 'impact',
        confidence: ballDistance !== null && ballDistance <= SURE_CONTACT_DIST ? 0.9 : 0.8,
        details: {
          ...outcome,
          usedBy,
          carZ: pose.z,
          ballDistance,
          wheelsToBall: wheelsToBall(timeline, reset),
          usedAfter: usedAt === null ? null : timeline.time[usedAt] - timeline.time[frame],
        },
      };
    });
}

/** Per player, the resets that came of a 50/50 or a kickoff. */
export function accidentalResets(timeline: MatchTimeline): number[] {
  const accidents = ballResets(timeline).filter(reset => isAccidental(timeline, reset));
  return timeline.players.map((_, player) => accidents.filter(reset => reset.player === player).length);
}

/** Per player, the resets from touching another car. */
export function carResets({ players, dodgeResets }: MatchTimeline): number[] {
  const resets = (dodgeResets ?? []).filter(({ source, live }) => source === 'car' && live);
  return players.map((_, player) => resets.filter(reset => reset.player === player).length);
}

function ballResets({ dodgeResets }: MatchTimeline): DodgeReset[] {
  return (dodgeResets ?? []).filter(({ source, live, pose }) => source === 'ball' && live && pose.z >= MIN_Z);
}

function isAccidental(timeline: MatchTimeline, { player, frame }: DodgeReset): boolean {
  return (
    isKickoffTouch(timeline, frame) ||
    isTouchedAround(timeline, frame, ACCIDENTAL_TOUCH, other => other !== player)
  );
}

interface ResetUse {
  usedBy: 'flip' | 'touch' | null;
  usedAt: number | null;
  /** The last frame that belongs to the attempt. */
  to: number;
  outcome: Outcome;
}

function useOf(timeline: MatchTimeline, reset: DodgeReset): ResetUse {
  const { player, frame } = reset;
  const { flip, touches, end } = followReset(timeline, reset);
  const contact = flip === null ? touches.at(-1) : nextTouch(timeline, player, flip, FLIP_CONTACT);
  if (contact) {
    return {
      usedBy: flip === null ? 'touch' : 'flip',
      usedAt: flip ?? touches[0].frame,
      to: contact.frame,
      outcome: attemptOutcome(timeline, player, frame, contact.frame),
    };
  }
  // The contact that gave the reset may have been all it took.
  const atOnce = attemptOutcome(timeline, player, frame, frame);
  if (atOnce.payoff === 'goal') return { usedBy: null, usedAt: null, to: end, outcome: atOnce };
  const beaten = { beaten: 0, defenders: 0 };
  if (flip === null) {
    return {
      usedBy: null,
      usedAt: null,
      to: end,
      outcome: { result: 'not-used', ...beaten, payoff: 'none' },
    };
  }
  return {
    usedBy: 'flip',
    usedAt: flip,
    to: flip,
    outcome: isAwayFromBall(timeline, player, flip)
      ? { result: 'used-away', ...beaten, payoff: 'none' }
      : { result: 'no-touch', ...beaten, payoff: 'missed' },
  };
}

/** Follows the car until it flips or lands, and collects its touches with the reset in hand. */
function followReset(timeline: MatchTimeline, { player, frame: reset }: DodgeReset) {
  const { time, live, players, dodges, frameCount } = timeline;
  const car = players[player];
  const touches: BallTouch[] = [];
  let end = reset;
  for (let frame = reset + 1; frame < frameCount && live[frame] && car.present[frame]; frame++) {
    const after = time[frame] - time[reset];
    if (after > USE_WINDOW) break;
    end = frame;
    if (dodges.some(dodge => dodge.player === player && dodge.frame === frame)) {
      return { flip: frame, touches, end };
    }
    const touch = timeline.touches.find(touch => touch.player === player && touch.frame === frame);
    if (touch && after > RESET_CONTACT) touches.push(touch);
    if (after > LANDING_DELAY && !inAir(car, frame)) break;
  }
  return { flip: null, touches, end };
}

function isAwayFromBall({ ball, players }: MatchTimeline, player: number, flip: number): boolean {
  const away = distance(players[player], ball, flip);
  return away >= FLIP_AWAY_DIST || (players[player].z[flip] < LANDING_FLIP_Z && away > DRAWN_IN_DIST);
}

/** -1 with the ball straight under the wheels, 1 with it straight above the roof. */
function wheelsToBall({ ball }: MatchTimeline, { frame, pose }: DodgeReset): number {
  const { up } = carAxes(pose.yaw, pose.pitch, pose.roll);
  const x = ball.x[frame] - pose.x;
  const y = ball.y[frame] - pose.y;
  const z = ball.z[frame] - pose.z;
  return (x * up[0] + y * up[1] + z * up[2]) / (Math.hypot(x, y, z) || 1);
}
