import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { AppendedRecords, appendRecords } from './appended-records';

let dir: string;
let file: string;
let kept: unknown[];
let reader: AppendedRecords;
const keeper = {
  add: (value: unknown) => void kept.push(value),
  clear: () => void kept.splice(0),
};
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'veldane-records-'));
  file = join(dir, 'store', 'records.jsonl');
  kept = [];
  reader = new AppendedRecords(file, keeper);
});
afterEach(() => rmSync(dir, { recursive: true }));

function read() {
  reader.read();
  return kept;
}

it('reads each record once, past lines that are none', () => {
  expect(read()).toEqual([]);
  appendRecords(file, [{ n: 1 }, { n: 2 }]);
  expect(read()).toEqual([{ n: 1 }, { n: 2 }]);
  appendFileSync(file, '\nnot JSON\n');
  appendRecords(file, [{ n: 3 }]);
  read();
  expect(read()).toEqual([{ n: 1 }, { n: 2 }, { n: 3 }]);
});

it('reads a line in the making once it is whole, and drops one that never will be', () => {
  appendRecords(file, [{ n: 1 }]);
  appendFileSync(file, '\n{"n":');
  expect(read()).toEqual([{ n: 1 }]);
  appendFileSync(file, '2}');
  expect(read()).toEqual([{ n: 1 }, { n: 2 }]);
  appendFileSync(file, '\n{"n":3');
  expect(read()).toEqual([{ n: 1 }, { n: 2 }]);
  appendRecords(file, [{ n: 4 }]);
  expect(read()).toEqual([{ n: 1 }, { n: 2 }, { n: 4 }]);
});

it('starts over when the file was replaced or removed', () => {
  appendRecords(file, [{ n: 1 }, { n: 2 }]);
  expect(read()).toHaveLength(2);
  writeFileSync(file, '{"n":5}');
  expect(read()).toEqual([{ n: 5 }]);
  rmSync(file);
  expect(read()).toEqual([]);
});

it('reads a large file in slices, without a line too long for any record', async () => {
  const records = Array.from({ length: 1000 }, (_, n) => ({ n, padding: 'x'.repeat(1000) }));
  const tooLong = { text: 'x'.repeat(1_000_000) };
  appendRecords(file, [...records.slice(0, 500), tooLong, ...records.slice(500)]);
  await reader.readInSlices();
  expect(kept).toEqual(records);
});
