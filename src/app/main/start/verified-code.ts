// The code that analyses replays runs only when it is the code this version was built with.
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { VerifiedWorkerCode } from '../../../analysis/library/scan/worker-pool';
import { sha256 } from '../../../shared/sha256';

/** A file and the SHA-256 it must have. */
export interface ExpectedFile {
  path: string;
  digest: string;
}

/** The code, or the names of the files that are missing or changed. */
export type VerifiedCode = { code: VerifiedWorkerCode } | { bad: string[] };

/**
 * Workers start from the text read here, so nothing can change between check and use.
 */
export function readVerifiedCode(worker: ExpectedFile, parser: ExpectedFile): VerifiedCode {
  const source = readVerified(worker);
  const wasm = readVerified(parser);
  if (source && wasm) return { code: { source: source.toString('utf8'), wasm: new Uint8Array(wasm) } };
  const bad = [!source && worker, !wasm && parser].filter(file => file !== false);
  return { bad: bad.map(file => basename(file.path)) };
}

function readVerified({ path, digest }: ExpectedFile): Buffer | undefined {
  try {
    const bytes = readFileSync(path);
    return sha256(bytes) === digest.toLowerCase() ? bytes : undefined;
  } catch {
    return undefined;
  }
}

export function integrityMessage(bad: readonly string[]): string {
  return `Replay analysis is switched off: the app's analysis files (${bad.join(', ')}) don't match this version, so they may have been changed or damaged. Download Veldane again. (Uploading still works.)`;
}
