// Finding one's way through the time of a match: from seconds to frames, and from frames to played seconds and
// the game's clock.
import type { MatchTimeline } from './timeline';

/** Two ways to say when: `played` seconds of real play, and the game's clock. */
export interface TimeBases {
  /** Per frame. Countdowns, waiting kickoffs, goal replays and pauses add nothing. */
  played: Float64Array;
  /** Per frame: the seconds remaining, or minus the whole seconds since overtime began. */
  clock: Int16Array;
  /** All played seconds. */
  duration: number;
}

export function timeBases(timeline: MatchTimeline): TimeBases {
  const { frameCount, time, dt, live, kickoff, overtimeFrame } = timeline;
  const played = new Float64Array(frameCount);
  const clock = timeline.clock.slice();
  let duration = 0;
  for (let frame = 0; frame < frameCount; frame++) {
    played[frame] = duration;
    if (live[frame] && !kickoff[frame]) duration += dt[frame];
  }
  if (overtimeFrame !== null) {
    for (let frame = overtimeFrame; frame < frameCount; frame++) {
      clock[frame] = -Math.round(time[frame] - time[overtimeFrame]);
    }
  }
  return { played, clock, duration };
}

/** The first frame at or after time `t`, searching forward from frame `from`; the last frame when none is. */
export function frameAt({ frameCount, time }: MatchTimeline, t: number, from = 0): number {
  let frame = from;
  while (frame < frameCount - 1 && time[frame] < t) frame++;
  return frame;
}

/** The last frame at or before time `t`, searching backward from frame `from`; frame 0 when none is. */
export function frameBefore({ time }: MatchTimeline, t: number, from: number): number {
  let frame = from;
  while (frame > 0 && time[frame] > t) frame--;
  return frame;
}
