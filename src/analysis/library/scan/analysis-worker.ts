// The script of an analysis worker thread: replay jobs in, results out, one at a time.
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parentPort, workerData } from 'node:worker_threads';
import { setParserWasmBytes } from '../../parser/parser';
import { NO_MORE_JOBS, type ReplayJob, runReplayJob, TIDY_AFTER_MS, WORKER_READY } from './replay-jobs';

const port = parentPort!;
/** Without room in its memory, a thread may never end: see `canEndThreads`. Only Node before 24 needs that. */
const freeMemory = Number.parseInt(process.versions.node, 10) < 24 ? garbageCollector() : undefined;
let tidying: NodeJS.Timeout | undefined;
if (workerData?.wasm) setParserWasmBytes(workerData.wasm);
port.on('message', (job: ReplayJob | typeof NO_MORE_JOBS) => {
  if (job === NO_MORE_JOBS) {
    port.close();
    return;
  }
  clearTimeout(tidying);
  port.postMessage(runReplayJob(job));
  if (freeMemory) tidying = setTimeout(freeMemory, TIDY_AFTER_MS);
});
port.postMessage(WORKER_READY);

function garbageCollector(): () => void {
  setFlagsFromString('--expose-gc');
  return runInNewContext('gc');
}
