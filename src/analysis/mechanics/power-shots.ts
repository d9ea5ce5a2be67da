// Power shots: flipping forward into a free ball.
import { upfield } from '../../shared/field';
import { speed } from '../timeline/body-math';
import type { DodgeEvent, MatchTimeline } from '../timeline/timeline';
import type { Attempt } from './attempt';
import { ballSpeedAfter, frameBeforeTouch } from './ball-flight';
import { POWER_DODGE_WINDOW, POWER_SHOT_SPEED } from './mechanic-rules';
import { attemptOutcome } from './outcome';
import { isKickoffTouch, isTouchedAround, nextTouch } from './touch-search';

/** Degrees from straight forward. */
const MAX_ANGLE = 67.5;
/** Seconds: an opponent's touch this near makes a touch a 50/50. */
const CONTEST_WINDOW = 0.3;
/** Seconds around a carry in which a hit is a flick. */
const CARRY_BEFORE = 0.4;
const CARRY_AFTER = 0.1;

export function detectPowerShots(timeline: MatchTimeline): Attempt[] {
  const { time, live, players, ball, dodges } = timeline;
  return dodges.flatMap((dodge): Attempt[] => {
    const { player, frame, torque } = dodge;
    if (!live[frame] || !torque || torque.angle === null || Math.abs(torque.angle) > MAX_ANGLE) return [];
    const touch = nextTouch(timeline, player, frame, POWER_DODGE_WINDOW)?.frame;
    if (touch === undefined || !isFreeBall(timeline, dodge, touch)) return [];
    const outcome = attemptOutcome(timeline, player, touch, touch);
    const ballSpeed = ballSpeedAfter(timeline, touch);
    return [
      {
        id: 'S2',
        player,
        frame: touch,
        from: frame,
        to: touch,
        success: outcome.result === 'impact',
        confidence: torque.stale ? 0.8 : 0.9,
        details: {
          ...outcome,
          powerful: ballSpeed >= POWER_SHOT_SPEED,
          ballSpeed,
          gain: ballSpeed - speed(ball, frameBeforeTouch(timeline, touch)),
          carSpeed: speed(players[player], frame),
          delay: time[touch] - time[frame],
          dodge: torque.direction,
          zone: upfield(players[player].team, ball.y[touch]) >= 0 ? 'attack' : 'defence',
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
