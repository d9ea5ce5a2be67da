// The script of an analysis worker thread: replay jobs in, results out, one at a time.
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parentPort, workerData } from 'node:worker_threads';
import { setParserWasmBytes } from '../../parser/parser';
import { NO_MORE_JOBS, type ReplayJob, runReplayJob, TIDY_AFTER_MS, WORKER_READY } from './replay-jobs';

setFlagsFromString('--expose-gc');
const freeMemory = runInNewContext('gc') as () => void;
const port = parentPort!;
let tidying: NodeJS.Timeout | undefined;
if (workerData?.wasm) setParserWasmBytes(workerData.wasm);
port.on('message', (job: ReplayJob | typeof NO_MORE_JOBS) => {
  if (job === NO_MORE_JOBS) {
    port.close();
    return;
  }
  clearTimeout(tidying);
  port.postMessage(runReplayJob(job));
  // Without room in its memory, the thread could not even end: see `ReplayThread`.
  tidying = setTimeout(freeMemory, TIDY_AFTER_MS);
});
port.postMessage(WORKER_READY);
