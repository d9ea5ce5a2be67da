import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { sha256 } from '../../../shared/sha256';
import { readVerifiedCode } from './verified-code';

let folder: string;
beforeEach(() => {
  folder = madeFolder();
  writeFileSync(join(folder, 'worker.js'), 'read("é")');
  writeFileSync(join(folder, 'parser.wasm'), new Uint8Array([0, 97, 115, 109]));
});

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
