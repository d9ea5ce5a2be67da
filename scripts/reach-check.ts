// Compares the effect cone with real play: how often a car touched the ball sooner than the cone allows, by what
// the car was doing a second before. What is left are bumps, above all, which no cone foresees, and modes in which
// cars can do more.
//
//   VELDANE_REPLAYS=FOLDER node scripts/tool.mjs scripts/reach-check.ts
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { parseReplayBytes } from '../src/analysis/parser/parser';
import { arrivalTimeOf } from '../src/analysis/reach/arrival-time';
import { statesOf } from '../src/analysis/reach/car-states';
import { distance } from '../src/analysis/timeline/body-math';
import { buildTimeline } from '../src/analysis/timeline/build-timeline';
import type { MatchTimeline } from '../src/analysis/timeline/timeline';

/** Seconds */
const AHEAD = 1;
/** Seconds: a replay's times are no better than that. */
const SLACK = 0.1;

const found = {
  kickoff: { inTime: 0, tooSoon: 0, outOfReach: 0 },
  ground: { inTime: 0, tooSoon: 0, outOfReach: 0 },
  takeoff: { inTime: 0, tooSoon: 0, outOfReach: 0 },
  air: { inTime: 0, tooSoon: 0, outOfReach: 0 },
  wall: { inTime: 0, tooSoon: 0, outOfReach: 0 },
};

function compare(timeline: MatchTimeline): void {
  const { ball, countdown, kickoff, players, time, touches } = timeline;
  for (const [player, car] of players.entries()) {
    const states = [...statesOf(timeline, player)];
    for (const { frame } of touches.filter(touch => touch.player === player)) {
      const before = states.findLast(([at]) => time[at] <= time[frame] - AHEAD);
      // A car that was away meanwhile has come back somewhere else.
      if (!before || car.present.subarray(before[0], frame).includes(0)) continue;
      const [from, state] = before;
      if (countdown[from]) continue;
      // The ball was hit between two frames, and may be far off by the second.
      const hit = distance(car, ball, frame - 1) < distance(car, ball, frame) ? frame - 1 : frame;
      const soonest = arrivalTimeOf(state)(ball.x[hit], ball.y[hit], ball.z[hit]);
      const count = found[kickoff[from] ? 'kickoff' : state.hold > 0 ? 'takeoff' : state.surface];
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
  for (const [doing, { inTime, outOfReach, tooSoon }] of Object.entries(found)) {
    const touches = inTime + tooSoon + outOfReach;
    const share = `${Math.round((100 * (tooSoon + outOfReach)) / touches)} %`.padStart(5);
    console.log(
      `${doing.padEnd(8)}${share} of ${touches} touches too soon, ${outOfReach} of them out of reach`,
    );
  }
} else {
  console.error('Set VELDANE_REPLAYS to the folder of the replay samples.');
  process.exitCode = 1;
}
