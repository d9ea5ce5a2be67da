// Whom an attempt beat: the defenders who could still stop the play when it began, and no longer when it paid off.
import { distance } from '../timeline/body-math';
import type { MatchTimeline } from '../timeline/timeline';
import { inAir } from './flights';
import { followPlay, type Payoff, THREAT_MARGIN } from './payoff';
import { behindBall, lateness, OUT_MARGIN, teamTimeToBall, timeToBall } from './race';

export type AttemptResult =
  /** Beat a defender. */
  | 'impact'
  /** The play went on, but nobody was beaten. */
  | 'no-impact'
  | 'failed'
  /** A hard hit out of the own half that nobody played: it wasn't meant to beat anyone. */
  | 'unplayed'
  // What else can become of a flip reset.
  | 'no-touch'
  | 'used-away'
  | 'not-used';

/** uu between the centres: a defender this near to the ball went for it. */
export const DRAWN_IN_DIST = 285;
/** uu: a defender this far behind the ball is beaten. */
export const PASSED_BEHIND = 700;
/** Seconds between a defender's dodge and being at the ball. */
const COMMIT_WINDOW = 0.3;

/** The details that an attempt begins with when it is judged by whom it beat. */
export type Outcome = {
  result: AttemptResult;
  /** Of so many defenders, how many were beaten. */
  beaten: number;
  defenders: number;
  payoff: Payoff;
};

const PLAY_GOES_ON: ReadonlySet<Payoff> = new Set([
  'goal',
  'forced-save',
  'open-net-shot',
  'shot',
  'kept',
  'pass',
]);

/** Judges an attempt that began at frame `from`, and whose last touch was at frame `to`. */
export function attemptOutcome(
  timeline: MatchTimeline,
  player: number,
  from: number,
  to: number,
  { creditedShot = false } = {},
): Outcome {
  const { payoff, at } = followPlay(timeline, player, from, to, creditedShot);
  const defenders = defendersAt(timeline, player, from);
  const beaten =
    payoff === 'goal'
      ? defenders
      : defenders.filter(defender => isBeaten(timeline, player, defender, from, at));
  const impact = beaten.length > 0 ? 'impact' : 'no-impact';
  return {
    result: PLAY_GOES_ON.has(payoff) ? impact : 'failed',
    beaten: beaten.length,
    defenders: defenders.length,
    payoff,
  };
}

/** The opponents who can get in front of a shot in time, or contest the ball. */
function defendersAt(timeline: MatchTimeline, player: number, frame: number): number[] {
  const { players } = timeline;
  const { team } = players[player];
  const attackersTime = teamTimeToBall(timeline, team, frame);
  return [...players.keys()].filter(
    opponent =>
      players[opponent].team !== team &&
      players[opponent].present[frame] &&
      (lateness(timeline, opponent, team, frame, attackersTime) <= 0 ||
        timeToBall(timeline, opponent, frame) - attackersTime <= THREAT_MARGIN),
  );
}

function isBeaten(
  timeline: MatchTimeline,
  player: number,
  defender: number,
  from: number,
  at: number,
): boolean {
  const { time, players, touches, demos } = timeline;
  const isDuring = ({ frame }: { frame: number }) => frame > from && frame <= at;
  if (demos.some(demo => demo.attacker === player && demo.victim === defender && isDuring(demo))) return true;
  const own = touches.filter(touch => touch.player === defender);
  if (own.some(isDuring)) return false;
  const { team } = players[player];
  const behind = players[defender].present[at]
    ? behindBall(timeline, defender, team, at)
    : Number.NEGATIVE_INFINITY;
  const justTouched = own.some(({ frame }) => frame <= from && time[from] - time[frame] <= COMMIT_WINDOW);
  if (!justTouched && wentAndMissed(timeline, defender, from, at, behind >= 0)) return true;
  if (!players[defender].present[at]) return false;
  const attackersTime = teamTimeToBall(timeline, team, at);
  return (
    timeToBall(timeline, defender, at) - attackersTime > THREAT_MARGIN &&
    (behind >= PASSED_BEHIND || lateness(timeline, defender, team, at, attackersTime) > OUT_MARGIN)
  );
}

/** Whether a defender dodged at the ball in vain, or jumped at it and let it past. */
function wentAndMissed(
  { time, players, ball, dodges, frameCount }: MatchTimeline,
  defender: number,
  from: number,
  at: number,
  isPast: boolean,
): boolean {
  const car = players[defender];
  const isDrawnIn = (frame: number) =>
    car.present[frame] === 1 && distance(car, ball, frame) <= DRAWN_IN_DIST;
  if (isPast) {
    for (let frame = from + 1; frame <= at; frame++) if (isDrawnIn(frame) && inAir(car, frame)) return true;
  }
  return dodges.some(dodge => {
    if (dodge.player !== defender || dodge.frame <= from || dodge.frame > at) return false;
    let frame = dodge.frame;
    while (frame > 0 && time[dodge.frame] - time[frame - 1] <= COMMIT_WINDOW) frame--;
    for (; frame <= at && frame < frameCount && time[frame] - time[dodge.frame] <= COMMIT_WINDOW; frame++) {
      if (isDrawnIn(frame)) return true;
    }
    return false;
  });
}
