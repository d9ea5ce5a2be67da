// What the effect cone's worker does: for one car after the other, how far it could get.
import { AIR_GRID, AIR_HEIGHTS, arrivalTimes, FLOOR_GRID } from '../../../../analysis/reach/arrival-grid';
import { arrivalTimeOf } from '../../../../analysis/reach/arrival-time';
import { unpackState } from '../../../../analysis/reach/car-state';
import { type TimeShell, timeShells } from '../../../../analysis/reach/time-shells';
import { BALL_RADIUS } from '../../../../shared/field';

export type ConeRequest = { id: number; state: Float32Array } | { cancel: number[] };

export interface ConeReply {
  id: number;
  /** The arrival times at a rolling ball, all over `FLOOR_GRID`. */
  floor: Float32Array;
  /** One for each of `CONE_SHELLS`. */
  shells: TimeShell[];
  /** What the work took. */
  ms: number;
}

/** Seconds: whatever takes longer lies well outside every shell. */
const LONGEST = 2.5;

/** Answers a function that takes the page's requests. What is `moved` needn't be copied to the page. */
export function coneWork(post: (reply: ConeReply, moved: ArrayBufferLike[]) => void) {
  /** With the one that is worked on. */
  const wanted = new Map<number, Float32Array>();
  let isWorking = false;

  async function work(): Promise<void> {
    isWorking = true;
    for (const [id, state] of wanted) {
      const started = performance.now();
      const timeTo = arrivalTimeOf(unpackState(state), LONGEST);
      const floor = arrivalTimes(FLOOR_GRID, BALL_RADIUS, timeTo);
      const layers: Float32Array[] = [];
      for (const z of AIR_HEIGHTS) {
        await nextTurn();
        if (!wanted.has(id)) break;
        layers.push(arrivalTimes(AIR_GRID, z, timeTo));
      }
      if (!wanted.delete(id)) continue;
      const shells = timeShells(layers);
      const columns = [floor, ...shells.flatMap(({ normals, positions }) => [positions, normals])];
      const ms = performance.now() - started;
      post(
        { id, floor, shells, ms },
        columns.map(({ buffer }) => buffer),
      );
    }
    isWorking = false;
  }

  return async (request: ConeRequest): Promise<void> => {
    if ('cancel' in request) {
      for (const id of request.cancel) wanted.delete(id);
    } else {
      wanted.set(request.id, request.state);
      if (!isWorking) await work();
    }
  };
}

/** Lets what the page has sent meanwhile come in. A timer would wait for some milliseconds. */
function nextTurn(): Promise<void> {
  return new Promise(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
