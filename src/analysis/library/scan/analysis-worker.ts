// The script of an analysis worker thread: replay jobs in, results out, one at a time.
import { parentPort, workerData } from 'node:worker_threads';
import { setParserWasmBytes } from '../../parser/parser';
import { NO_MORE_JOBS, type ReplayJob, runReplayJob, WORKER_READY } from './replay-jobs';

const port = parentPort!;
if (workerData?.wasm) setParserWasmBytes(workerData.wasm);
port.on('message', (job: ReplayJob | typeof NO_MORE_JOBS) => {
  if (job === NO_MORE_JOBS) port.close();
  else port.postMessage(runReplayJob(job));
});
port.postMessage(WORKER_READY);
