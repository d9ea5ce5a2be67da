// Compares the effect cone with real play: how often a car touched the ball sooner than the cone allows, by where
// the car was a second before.
//
//   VELDANE_REPLAYS=FOLDER node scripts/tool.mjs scripts/reach-check.ts
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { parseReplayBytes } from '../src/analysis/parser/parser';
import { arrivalTimeOf } from '../src/analysis/reach/arrival-time';
import { statesOf } from '../src/analysis/reach/car-states';
import { buildTimeline } from '../src/analysis/timeline/build-timeline';
import type { MatchTimeline } from '../src/analysis/timeline/timeline';

/** Seconds */
const AHEAD = 1;
/** Seconds: a replay's times are no better than that. */
const SLACK = 0.1;

const found = {
  ground: { inTime: 0, tooSoon: 0, outOfReach: 0 },
  air: { inTime: 0, tooSoon: 0, outOfReach: 0 },
  wall: { inTime: 0, tooSoon: 0, outOfReach: 0 },
};

function compare(timeline: MatchTimeline): void {
  const { ball, players, time, touches } = timeline;
  for (const [player, { present }] of players.entries()) {
    const states = [...statesOf(timeline, player)];
    for (const { frame } of touches.filter(touch => touch.player === player)) {
      const before = states.findLast(([at]) => time[at] <= time[frame] - AHEAD);
      // A car that was away meanwhile has come back somewhere else.
      if (!before || present.subarray(before[0], frame).includes(0)) continue;
      const [from, state] = before;
      const soonest = arrivalTimeOf(state)(ball.x[frame], ball.y[frame], ball.z[frame]);
      const count = found[state.surface];
      if (soonest === Number.POSITIVE_INFINITY) count.outOfReach++;
      else if (soonest > time[frame] - time[from] + SLACK) count.tooSoon++;
      else count.inTime++;
    }
  }
}

const folder = process.env.VELDANE_REPLAYS;
if (folder) {
  for (const name of readdirSync(folder).filter(file => file.endsWith('.replay'))) {
    const replay = parseReplayBytes(readFileSync(path.join(folder, name)));
    // Some replays hold no more than their header.
    if (replay.network_frames?.frames.length) compare(buildTimeline(replay));
  }
  for (const [surface, { inTime, outOfReach, tooSoon }] of Object.entries(found)) {
    const touches = inTime + tooSoon;
    const share = `${Math.round((100 * tooSoon) / touches)} %`.padStart(5);
    console.log(
      `${surface.padEnd(7)}${share} of ${touches} touches too soon, ${outOfReach} more out of reach`,
    );
  }
} else {
  console.error('Set VELDANE_REPLAYS to the folder of the replay samples.');
  process.exitCode = 1;
}
