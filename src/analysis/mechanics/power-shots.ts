// Power shots: flipping forward into a free ball.
import { kmh, upfield } from '../../shared/field';
import { counted } from '../../shared/wording';
import { speed } from '../timeline/body-math';
import type { DodgeDirection, DodgeEvent, MatchTimeline } from '../timeline/timeline';
import { isKickoffTouch } from '../timeline/touches';
import { ballSpeedAfter, frameBeforeTouch } from './ball-flight';
import { IMPACT_RULE, impactFault, SHOT_FAILURES, tellOutcome } from './impact';
import { type Attempt, mechanic } from './mechanic';
import { attemptOutcome, type Outcome } from './outcome';
import { isAimed } from './shots';
import { isTouchedAround, nextTouch } from './touch-search';

/** Seconds from the flip to its touch. */
const DODGE_WINDOW = 0.5;
/** uu/s */
const POWERFUL = 2500;
/** Degrees from straight forward. */
const MAX_ANGLE = 67.5;
/** Seconds: an opponent's touch this near makes a touch a 50/50. */
const CONTEST_WINDOW = 0.3;
/** Seconds around a carry in which a hit is a flick. */
const CARRY_BEFORE = 0.4;
const CARRY_AFTER = 0.1;

type PowerShot = Outcome & {
  powerful: boolean;
  ballSpeed: number;
  gain: number;
  carSpeed: number;
  delay: number;
  dodge: DodgeDirection;
  zone: 'attack' | 'defence';
  /** At the opponents' goal, from their half: anything else is a pass or a clear. */
  aimed: boolean;
};

export const powerShot = mechanic({
  id: 'S2',
  name: 'Power shot',
  group: 'Shooting',
  impact: true,
  attempt:
    `You flip forward (or forward-diagonal) into a free ball and hit it within ${counted(DODGE_WINDOW, 'second')}. ` +
    'Hits out of a dribble (flicks), kickoffs and contested 50/50s are left out.',
  success:
    `${IMPACT_RULE} How hard you hit it (${kmh(POWERFUL)} km/h or more is "powerful") is shown for each ` +
    'attempt but does not decide success. A hit out of your own half that nobody plays is a clear, and counts as ' +
    'neither.',
  endings: [{ result: 'unplayed', label: 'Clears that nobody played (not counted)' }],
  confidence: 'high',
  detect,
  failureModes: SHOT_FAILURES,
  fault: shot => impactFault(shot, shot.aimed),
  tell: shot => [tellOutcome(shot, shot.aimed), `ball ${kmh(shot.ballSpeed)} km/h off a ${shot.dodge} flip`],
});

function detect(timeline: MatchTimeline): Attempt<PowerShot>[] {
  const { time, live, players, ball, dodges } = timeline;
  return dodges.flatMap((dodge): Attempt<PowerShot>[] => {
    const { player, frame, torque } = dodge;
    if (!live[frame] || !torque || torque.angle === null || Math.abs(torque.angle) > MAX_ANGLE) return [];
    const touch = nextTouch(timeline, player, frame, DODGE_WINDOW)?.frame;
    if (touch === undefined || !isFreeBall(timeline, dodge, touch)) return [];
    const outcome = attemptOutcome(timeline, player, touch, touch);
    const zone = upfield(players[player].team, ball.y[touch]) >= 0 ? 'attack' : 'defence';
    if (zone === 'defence' && outcome.payoff === 'none') outcome.result = 'unplayed';
    const ballSpeed = ballSpeedAfter(timeline, touch);
    return [
      {
        player,
        frame: touch,
        from: frame,
        to: touch,
        success: outcome.result === 'unplayed' ? null : outcome.result === 'impact',
        confidence: torque.stale ? 0.8 : 0.9,
        details: {
          ...outcome,
          powerful: ballSpeed >= POWERFUL,
          ballSpeed,
          gain: ballSpeed - speed(ball, frameBeforeTouch(timeline, touch)),
          carSpeed: speed(players[player], frame),
          delay: time[touch] - time[frame],
          dodge: torque.direction,
          zone,
          aimed: isAimed(timeline, player, touch),
        },
      },
    ];
  });
}

/** Whether the ball is neither kicked off, nor contested, nor carried. */
function isFreeBall(timeline: MatchTimeline, { player, frame: flip }: DodgeEvent, touch: number): boolean {
  const { time, players, carries } = timeline;
  const isOpponent = (other: number) => players[other].team !== players[player].team;
  return (
    !isKickoffTouch(timeline, touch) &&
    !isTouchedAround(timeline, touch, CONTEST_WINDOW, isOpponent) &&
    !carries.some(
      carry =>
        carry.player === player &&
        carry.start <= time[touch] + CARRY_AFTER &&
        carry.end >= time[flip] - CARRY_BEFORE,
    )
  );
}
