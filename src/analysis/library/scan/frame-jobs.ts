// What only the frames of a replay can tell, made in a worker when a page asks for it. A new kind is one more entry.
import { type SetupRequest, setupFrame } from '../../coaching/setups/setup-frame';
import { buildMatchTrack } from '../../match/match-track';
import { parseReplayBytes } from '../../parser/parser';
import { buildPlayback } from '../../reach/build-playback';
import { carStates } from '../../reach/car-states';
import { buildTimeline } from '../../timeline/build-timeline';

interface FrameJob {
  /** `request` is what the work needs to know besides the replay, if anything. */
  make: (replay: Uint8Array, request: never) => unknown;
  /** So many of the latest answers stay in memory. */
  kept: number;
  /** An answer about a replay that is gone is of no use. */
  needsReplay?: true;
}

export const FRAME_JOBS = {
  match: { make: matchFrames, kept: 5 },
  setup: { make: makeSetup, kept: 32, needsReplay: true },
} satisfies Record<string, FrameJob>;

type FrameJobs = typeof FRAME_JOBS;
export type FrameKind = keyof FrameJobs;
export type FrameAnswer<Kind extends FrameKind> = ReturnType<FrameJobs[Kind]['make']>;
export type FrameRequest<Kind extends FrameKind> =
  Parameters<FrameJobs[Kind]['make']> extends [unknown, infer Request] ? Request : undefined;

/** To read a replay takes far longer than all that is made of it: whoever reads the story can watch at once. */
function matchFrames(replay: Uint8Array) {
  const timeline = timelineOf(replay);
  return {
    track: buildMatchTrack(timeline),
    playback: buildPlayback(timeline),
    carStates: carStates(timeline),
  };
}

function timelineOf(replay: Uint8Array) {
  return buildTimeline(parseReplayBytes(replay), { playback: true });
}

function makeSetup(replay: Uint8Array, request: SetupRequest) {
  const { flight, frame, player } = request ?? {};
  const isIndex = (value: unknown) => Number.isInteger(value) && Number(value) >= 0;
  if (!isIndex(frame) || !isIndex(player) || typeof flight !== 'boolean') {
    throw new Error('invalid setup request');
  }
  return setupFrame(timelineOf(replay), request);
}
