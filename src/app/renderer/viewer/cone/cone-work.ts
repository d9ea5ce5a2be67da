// What the effect cone's worker does: for one car after the other, how far it could get.
import { fillLayer, GRID_HEIGHTS, LAYER_SIZE } from '../../../../analysis/reach/arrival-grid';
import { arrivalTimeOf } from '../../../../analysis/reach/arrival-time';
import { unpackState } from '../../../../analysis/reach/car-state';
import { type TimeShell, timeShells } from '../../../../analysis/reach/time-shells';

export type ConeRequest = { id: number; state: Float32Array } | { cancel: number[] };

export interface ConeReply {
  id: number;
  /** The lowest layer of the grid. */
  floor: Float32Array;
  /** One for each of `CONE_SHELLS`. */
  shells: TimeShell[];
  /** What the work took. */
  ms: number;
}

/** Answers a function that takes the page's requests. What is `moved` needn't be copied to the page. */
export function coneWork(post: (reply: ConeReply, moved: ArrayBufferLike[]) => void) {
  /** With the one that is worked on. */
  const wanted = new Map<number, Float32Array>();
  let isWorking = false;

  async function work(): Promise<void> {
    isWorking = true;
    for (const [id, state] of wanted) {
      const started = performance.now();
      const timeTo = arrivalTimeOf(unpackState(state));
      const grid = new Float32Array(LAYER_SIZE * GRID_HEIGHTS.length);
      for (let layer = 0; layer < GRID_HEIGHTS.length && wanted.has(id); layer++) {
        fillLayer(grid, layer, timeTo);
        await nextTurn();
      }
      if (!wanted.delete(id)) continue;
      const floor = grid.slice(0, LAYER_SIZE);
      const shells = timeShells(grid);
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
