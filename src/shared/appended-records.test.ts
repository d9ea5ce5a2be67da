import { appendFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { AppendedRecords } from './appended-records';
import { appendRecords } from './json-lines';
import { madeFolder } from './made-folder';

let dir: string;
let file: string;
let kept: unknown[];
let reader: AppendedRecords;
const keeper = {
  add: (value: unknown) => void kept.push(value),
  clear: () => void kept.splice(0),
};
beforeEach(() => {
  dir = madeFolder();
  file = join(dir, 'store', 'records.jsonl');
  kept = [];
  reader = new AppendedRecords(file, keeper);
});

async function read() {
  await reader.read();
  return kept;
}

it('reads each record once, past lines that are none', async () => {
  expect(await read()).toEqual([]);
  appendRecords(file, [{ n: 1 }, { n: 2 }]);
  expect(await read()).toEqual([{ n: 1 }, { n: 2 }]);
  appendFileSync(file, '\nnot JSON\n');
  appendRecords(file, [{ n: 3 }]);
  await read();
  expect(await read()).toEqual([{ n: 1 }, { n: 2 }, { n: 3 }]);
});

it('reads a line in the making once it is whole, and drops one that never will be', async () => {
  appendRecords(file, [{ n: 1 }]);
  appendFileSync(file, '\n{"n":');
  expect(await read()).toEqual([{ n: 1 }]);
  appendFileSync(file, '2}');
  expect(await read()).toEqual([{ n: 1 }, { n: 2 }]);
  appendFileSync(file, '\n{"n":3');
  expect(await read()).toEqual([{ n: 1 }, { n: 2 }]);
  appendRecords(file, [{ n: 4 }]);
  expect(await read()).toEqual([{ n: 1 }, { n: 2 }, { n: 4 }]);
});

it('starts over when the file was replaced or removed', async () => {
  appendRecords(file, [{ n: 1 }, { n: 2 }]);
  expect(await read()).toHaveLength(2);
  writeFileSync(file, '{"n":5}');
  expect(await read()).toEqual([{ n: 5 }]);
  rmSync(file);
  expect(await read()).toEqual([]);
});

it('reads each record once when two ask for it together', async () => {
  const records = Array.from({ length: 1000 }, (_, n) => ({ n, padding: 'x'.repeat(1000) }));
  appendRecords(file, records);
  await Promise.all([reader.read(), reader.read()]);
  expect(kept).toEqual(records);
});
