import { writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readLines } from './json-lines';
import { madeFolder } from './made-folder';

test.each([1, 2, 3, 7, 100])('lines come whole when a file is read %i bytes at a time', async batchBytes => {
  const texts = ['', '{"name":"Öğe 🚗"}', '', 'a line longer than any batch', 'the last one'];
  const bytes = Buffer.from(texts.join('\n'));
  const file = join(madeFolder(), 'lines');
  writeFileSync(file, bytes);
  const source = await open(file);
  const found: string[] = [];
  for await (const lines of readLines(source, batchBytes)) {
    for (const line of lines) {
      found.push(line.bytes.toString());
      expect(bytes.subarray(line.start, line.start + line.bytes.length)).toEqual(line.bytes);
      expect(line.isLast).toBe(found.length === texts.length);
    }
  }
  await source.close();
  expect(found).toEqual(texts);
});
