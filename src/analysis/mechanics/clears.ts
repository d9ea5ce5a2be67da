// Clears: hitting the ball out of the defensive third.
import { THIRD_Y, upfield } from '../../shared/field';
import { counted, numberText } from '../../shared/wording';
import { COACH } from '../stats/coach-rules';
import { frameAt } from '../timeline/match-time';
import type { BallTouch, MatchTimeline } from '../timeline/timeline';
import { isKickoffTouch } from '../timeline/touches';
import { ballSpeedAfter } from './ball-flight';
import { type Attempt, mechanic } from './mechanic';

/** Seconds around a carry in which the player is still dribbling. */
const CARRY_MARGIN = 0.1;
/** Seconds: a player's touches that follow a clear no later belong to it. */
const CLEAR_GAP = 0.5;
/** Seconds after which a clear's way up the field is measured. */
const GAIN_DELAY = 1;
/** Seconds in which no shot of the opponents may follow. */
const RELIEF = 3;

type Clear = { gain: number; shotBack: boolean; ballSpeed: number };

export const clear = mechanic({
  id: 'V5',
  name: 'Clear',
  group: 'Defence',
  attempt:
    'You hit the ball in your defensive third and send it up the field (touches while dribbling are left out).',
  success:
    `It relieved the pressure: one second later the ball is at least ${numberText(COACH.doubleCommitClearUu)} uu ` +
    `further up the field, and the other team gets no shot in the next ${counted(RELIEF, 'second')}.`,
  confidence: 'high',
  detect,
  failureModes: ['pressure-stayed'],
  fault: () => 'pressure-stayed',
  tell: ({ gain, shotBack }) => [
    `ball ${numberText(Math.abs(Math.round(gain)))} uu ${gain < 0 ? 'down' : 'up'} the field in 1 s`,
    shotBack && 'they shot soon after',
  ],
});

function detect(timeline: MatchTimeline): Attempt<Clear>[] {
  const { time, live, touches, players, ball } = timeline;
  const clears: Attempt<Clear>[] = [];
  for (const touch of touches) {
    const { player, frame } = touch;
    const { team } = players[player];
    const from = upfield(team, ball.y[frame]);
    if (!live[frame] || isKickoffTouch(timeline, frame)) continue;
    if (from >= -THIRD_Y || upfield(team, ball.vy[frame]) <= 0 || isDribbling(timeline, touch)) continue;
    const last = clears.findLast(clear => clear.player === player);
    if (last && time[frame] - time[last.frame] <= CLEAR_GAP) continue;
    const gain = upfield(team, ball.y[frameAt(timeline, time[frame] + GAIN_DELAY, frame)]) - from;
    const shotBack = isShotBack(timeline, touch);
    clears.push({
      player,
      frame,
      from: frame,
      to: frame,
      success: gain >= COACH.doubleCommitClearUu && !shotBack,
      confidence: 0.85,
      details: { gain, shotBack, ballSpeed: ballSpeedAfter(timeline, frame) },
    });
  }
  return clears;
}

function isDribbling({ time, carries }: MatchTimeline, { player, frame }: BallTouch): boolean {
  return carries.some(
    carry =>
      carry.player === player &&
      time[frame] >= carry.start - CARRY_MARGIN &&
      time[frame] <= carry.end + CARRY_MARGIN,
  );
}

/** The scoreboard may only now count the shot that was cleared, so the opponent must have touched the ball since. */
function isShotBack(
  { time, players, counterEvents, touches }: MatchTimeline,
  { player, frame }: BallTouch,
): boolean {
  return counterEvents.some(
    event =>
      event.kind === 'shot' &&
      players[event.player].team !== players[player].team &&
      time[event.frame] - time[frame] <= RELIEF &&
      touches.some(
        touch => touch.player === event.player && touch.frame > frame && touch.frame <= event.frame,
      ),
  );
}
