// The effect cone's worker: its script on its own.
import { type ConeRequest, coneWork } from './cone-work';

const take = coneWork((reply, transfer) => postMessage(reply, { transfer: transfer as ArrayBuffer[] }));

addEventListener('message', ({ data }: MessageEvent<ConeRequest>) => {
  // What goes wrong here is told to the page as the worker's error.
  take(data).catch(reportError);
});
