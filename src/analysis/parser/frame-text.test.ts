import { expect, test } from 'vitest';
import { readReplayText } from './frame-text';

/** The text of a replay as the parser module lays it out: a line for every frame. */
function replayText(times: number[]): string {
  const frames = times.map(time => `\n{"time":${time},"new_actors":[]}`);
  return `{"objects":["a\\nb"],"network_frames":{"frames":[${frames}\n]}}`;
}

test.each([0, 1, 12, 13, 40])('%i frames are read in their order, as often as asked', count => {
  const text = replayText(Array.from({ length: count }, (_, frame) => frame / 30));
  const replay = readReplayText(text);
  const { frames } = JSON.parse(text).network_frames;
  expect(replay.objects).toEqual(['a\nb']);
  expect(replay.network_frames?.frames).toHaveLength(count);
  expect([...replay.network_frames!.frames]).toEqual(frames);
  expect([...replay.network_frames!.frames]).toEqual(frames);
  expect(JSON.parse(JSON.stringify(replay))).toEqual(JSON.parse(text));
});
