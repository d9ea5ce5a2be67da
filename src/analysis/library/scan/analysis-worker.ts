// The script of an analysis worker thread: replay jobs in, results out, one at a time.
import { parentPort, workerData } from 'node:worker_threads';
import { setParserWasmBytes } from '../../parser/parser';
import { type ReplayJob, runReplayJob, WORKER_READY } from './replay-jobs';

if (workerData?.wasm) setParserWasmBytes(workerData.wasm);
parentPort!.on('message', (job: ReplayJob) => parentPort!.postMessage(runReplayJob(job)));
parentPort!.postMessage(WORKER_READY);
