// Prints what the engine makes of one replay, as JSON:
//
//   npm run -s analyse -- FILE [--as header|parsed|timeline|analysis]
import { readFileSync, statSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { analyzeReplayBytes } from '../src/analysis/match/analyze';
import { parseReplayBytes } from '../src/analysis/parser/parser';
import { buildTimeline } from '../src/analysis/timeline/build-timeline';
import { sha256 } from '../src/shared/sha256';

const STAGES: Record<string, (bytes: Buffer, file: string) => unknown> = {
  header: bytes => parseReplayBytes(bytes, false).properties,
  parsed: bytes => parseReplayBytes(bytes),
  timeline: bytes => buildTimeline(parseReplayBytes(bytes)),
  analysis: (bytes, file) =>
    analyzeReplayBytes(bytes, {
      fileName: path.basename(file),
      fileHash: sha256(bytes),
      fallbackTime: statSync(file).mtimeMs,
    }),
};

function main(): void {
  const { values, positionals } = parseArgs({
    allowPositionals: true,
    options: { as: { type: 'string', default: 'analysis' } },
  });
  const stage = STAGES[values.as];
  if (!stage || positionals.length !== 1) {
    throw new Error(`usage: npm run -s analyse -- FILE [--as ${Object.keys(STAGES).join('|')}]`);
  }
  // npm runs scripts in the project's folder, wherever it was called from.
  const file = path.resolve(process.env.INIT_CWD ?? '', positionals[0]);
  const result = stage(readFileSync(file), file);
  const { unsupportedMode } = result as { unsupportedMode?: string };
  if (unsupportedMode) console.error(`${unsupportedMode} is a game mode that is not analysed in full.`);
  console.log(JSON.stringify(result, plainLists));
}

function plainLists(_key: string, value: unknown): unknown {
  return ArrayBuffer.isView(value) ? Array.from(value as Float32Array) : value;
}

try {
  main();
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
