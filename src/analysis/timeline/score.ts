// How a match stands. Goals before a recording that begins late count too.
import type { MatchTimeline } from './timeline';

export function finalScore({
  goals,
  startScore,
}: Pick<MatchTimeline, 'goals' | 'startScore'>): MatchTimeline['startScore'] {
  const score: MatchTimeline['startScore'] = [...startScore];
  for (const { team } of goals) score[team]++;
  return score;
}

/** 1 for every frame with the score level. */
export function levelFrames({ frameCount, goals, startScore: [blue, orange] }: MatchTimeline): Uint8Array {
  const lead = new Int8Array(frameCount + 1);
  const level = new Uint8Array(frameCount);
  for (const { frame, team } of goals) lead[frame] += team === 0 ? 1 : -1;
  let blueLead = blue - orange;
  for (let frame = 0; frame < frameCount; frame++) {
    blueLead += lead[frame];
    level[frame] = blueLead === 0 ? 1 : 0;
  }
  return level;
}
