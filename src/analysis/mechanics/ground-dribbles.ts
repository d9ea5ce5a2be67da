// Ground dribbles, and the front flicks that end them.
import { speed } from '../timeline/body-math';
import type { MatchTimeline } from '../timeline/timeline';
import type { Attempt } from './attempt';
import { ballSpeedAfter } from './ball-flight';
import { attemptOutcome } from './outcome';

/** Seconds around a carry's end in which a flip ends it. */
const FLICK_BEFORE = 0.3;
const FLICK_AFTER = 0.4;
/** Seconds in which a flicked ball gets faster. */
const FLICK_WINDOW = 0.5;

export function detectGroundDribbles(timeline: MatchTimeline): Attempt[] {
  return timeline.carries
    .filter(
      ({ startSurface, surfaceTime, duration }) =>
        startSurface === 'ground' || surfaceTime.ground >= duration / 2,
    )
    .map(({ player, startFrame, endFrame, duration, ending }) => {
      const outcome = attemptOutcome(timeline, player, startFrame, endFrame);
      return {
        id: 'D2',
        player,
        frame: startFrame,
        from: startFrame,
        to: endFrame,
        success: outcome.result === 'impact',
        confidence: 0.85,
        details: { ...outcome, duration, ending },
      };
    });
}

export function detectFrontFlicks(timeline: MatchTimeline): Attempt[] {
  const { time, ball, players, carries, dodges } = timeline;
  return carries.flatMap((carry): Attempt[] => {
    const { player, startFrame, end, duration, ending, startSurface, surfaceTime } = carry;
    if (startSurface !== 'ground' && surfaceTime.ground === 0) return [];
    const flip = dodges.find(dodge => {
      const after = time[dodge.frame] - end;
      return dodge.player === player && after >= -FLICK_BEFORE && after <= FLICK_AFTER;
    });
    if (flip?.torque?.direction !== 'forward') return [];
    const { frame, torque } = flip;
    const outcome = attemptOutcome(timeline, player, startFrame, frame);
    const ballSpeed = ballSpeedAfter(timeline, frame, FLICK_WINDOW);
    return [
      {
        id: 'D6',
        player,
        frame,
        from: startFrame,
        to: frame,
        success: outcome.result === 'impact',
        confidence: torque.stale ? 0.75 : 0.85,
        details: {
          ...outcome,
          flicked: ending === 'flick',
          gain: ballSpeed - speed(ball, frame),
          ballSpeed,
          carryDuration: duration,
          carZ: players[player].z[frame],
        },
      },
    ];
  });
}
