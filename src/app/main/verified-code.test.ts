import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sha256 } from '../../shared/sha256';
import { readVerifiedCode } from './verified-code';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'verified-'));
  writeFileSync(join(folder, 'worker.js'), 'read("é")');
  writeFileSync(join(folder, 'parser.wasm'), new Uint8Array([0, 97, 115, 109]));
});
afterEach(() => rmSync(folder, { recursive: true }));

const read = () =>
  readVerifiedCode(
    { path: join(folder, 'worker.js'), digest: sha256('read("é")').toUpperCase() },
    { path: join(folder, 'parser.wasm'), digest: sha256(new Uint8Array([0, 97, 115, 109])) },
  );

test('untouched files are the code to run', () => {
  expect(read()).toEqual({ code: { source: 'read("é")', wasm: new Uint8Array([0, 97, 115, 109]) } });
});

test('a changed or missing file is named', () => {
  writeFileSync(join(folder, 'worker.js'), 'read("e")');
  expect(read()).toEqual({ bad: ['worker.js'] });
  rmSync(join(folder, 'parser.wasm'));
  expect(read()).toEqual({ bad: ['worker.js', 'parser.wasm'] });
});
