// For tests: a stretch of a made-up match as the viewer gets it.
import { buildPlayback } from '../../../analysis/reach/build-playback';
import { type PlaybackChunk, playbackSummary } from '../../../analysis/reach/playback';
import type { MatchTimeline } from '../../../analysis/timeline/timeline';

export function madeChunk(timeline: MatchTimeline): PlaybackChunk {
  const playback = buildPlayback(timeline);
  return { ...playback, match: playbackSummary(playback) };
}
