import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { AppendedRecords, appendRecords } from './appended-records';

interface Numbered {
  n: number;
}

let dir: string;
let file: string;
let reader: AppendedRecords<Numbered>;
let accepted: number;
const accept = (value: unknown) => {
  const record = value as Partial<Numbered> | undefined;
  if (typeof record?.n !== 'number') return undefined;
  accepted++;
  return record as Numbered;
};
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'veldane-records-'));
  file = join(dir, 'store', 'records.jsonl');
  accepted = 0;
  reader = new AppendedRecords(file, accept);
});
afterEach(() => rmSync(dir, { recursive: true }));

const numbers = () => reader.read().map(record => record.n);

it('reads each record once, past lines that hold none', () => {
  expect(numbers()).toEqual([]);
  appendRecords(file, [{ n: 1 }, { other: true }, { n: 2 }]);
  expect(numbers()).toEqual([1, 2]);
  expect(reader.read()).toBe(reader.read());
  appendFileSync(file, '\nnot a record\nnull');
  appendRecords(file, [{ n: 3 }]);
  expect(numbers()).toEqual([1, 2, 3]);
  expect(accepted).toBe(3);
});

it('reads a line in the making once it is whole, and drops one that never will be', () => {
  appendRecords(file, [{ n: 1 }]);
  appendFileSync(file, '\n{"n":');
  expect(numbers()).toEqual([1]);
  appendFileSync(file, '2}');
  expect(numbers()).toEqual([1, 2]);
  appendFileSync(file, '\n{"n":3');
  expect(numbers()).toEqual([1, 2]);
  appendRecords(file, [{ n: 4 }]);
  expect(numbers()).toEqual([1, 2, 4]);
});

it('starts over when the file was replaced or removed', () => {
  appendRecords(file, [{ n: 1 }, { n: 2 }]);
  expect(numbers()).toEqual([1, 2]);
  writeFileSync(file, '{"n":5}');
  expect(numbers()).toEqual([5]);
  rmSync(file);
  expect(numbers()).toEqual([]);
});

it('reads a large file alike at once and in slices', async () => {
  const padding = 'x'.repeat(1000);
  const records = Array.from({ length: 2500 }, (_, n) => ({ n, padding }));
  appendRecords(file, [
    ...records.slice(0, 1200),
    { n: 'too long', text: 'x'.repeat(3_000_000) },
    ...records.slice(1200),
  ]);
  expect((await reader.readInSlices()).map(({ n }) => n)).toEqual(records.map(({ n }) => n));
  expect(accepted).toBe(records.length);
  expect(new AppendedRecords(file, accept).read()).toEqual(reader.read());
});
