import { writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { sha256 } from '../../../shared/sha256';
import { type MadeEntry, madeZip } from './made-zip';
import { extractEntry, listZip } from './zip-reader';

const content = Buffer.from('a map that is long enough to be worth packing, '.repeat(40));
const map = (name: string, more: Partial<MadeEntry> = {}): MadeEntry => ({ name, content, ...more });

/** What comes of a zip: its packages with their bytes, or the first refusal. */
async function unpack(path: string) {
  const listing = await listZip(path);
  if (!listing.ok) return listing.refused;
  const unpacked: Record<string, string> = {};
  for (const entry of listing.packages) {
    const pieces: Buffer[] = [];
    const result = await extractEntry(path, entry, async piece => pieces.push(Buffer.from(piece)));
    if (!result.ok) return result.refused;
    expect(sha256(Buffer.concat(pieces))).toBe(result.sha256);
    unpacked[entry.name] = result.sha256;
  }
  return unpacked;
}

function fileOf(zip: Buffer): string {
  const path = join(madeFolder(), 'map.zip');
  writeFileSync(path, zip);
  return path;
}

test('packed and plain maps come out as they went in', async () => {
  const path = fileOf(
    madeZip(
      [{ name: 'maps/' }, map('maps\\arena.udk'), map('b.UPK', { stored: true }), map('preview.PNG')],
      'with a comment',
    ),
  );
  expect(await unpack(path)).toEqual({ 'maps/arena.udk': sha256(content), 'b.UPK': sha256(content) });
  expect(await listZip(path)).toMatchObject({ thumbnail: { name: 'preview.PNG' } });
});

const good = map('good.upk');
const refused: [string, MadeEntry[]][] = [
  ['traversal', [map('../x.upk')]],
  ['traversal', [good, map('a\\..\\..\\x.upk')]],
  ['absolute', [map('C:/x.upk')]],
  ['absolute', [map('/x.upk')]],
  ['symlink', [good, map('link', { claims: { mode: 0o120777 } })]],
  ['nested', [good, map('more.zip')]],
  ['encrypted', [map('x.upk', { claims: { flags: 1 } })]],
  ['method', [map('x.upk', { claims: { method: 14 } })]],
  ['zip64', [map('x.upk', { claims: { size: 0xffffffff } })]],
  ['entry-too-large', [map('x.upk', { claims: { size: 2 ** 29 + 1, compressedSize: 2 ** 29 } })]],
  ['bomb', [map('x.upk', { claims: { size: 100_001, compressedSize: 1000 } })]],
  ['bomb', [map('x.upk', { claims: { size: 1, compressedSize: 0 } })]],
  // It claims to be harmless, and goes on.
  ['bomb', [map('x.upk', { claims: { size: 100 } })]],
  ['corrupt', [map('x.upk', { claims: { size: content.length + 1 } })]],
  ['corrupt', [map('x.upk', { claims: { crc: 1 } })]],
  ['corrupt', [map('x.upk', { stored: true, claims: { size: 7 } })]],
  ['no-package', [map('readme.txt')]],
  ['too-many-entries', Array.from({ length: 201 }, (_, i) => map(`${i}.upk`, { content: Buffer.alloc(1) }))],
];

test.each(refused)('a zip is refused as %s', async (code, entries) => {
  expect(await unpack(fileOf(madeZip(entries)))).toBe(code);
});

test('many names for the same data are refused', async () => {
  const zip = madeZip([map('a.upk'), map('b.upk')]);
  // Where the data of the second entry begins, as the list at the end tells.
  const second = zip.lastIndexOf('PK\x01\x02');
  zip.writeUInt32LE(0, second + 42);
  expect(await unpack(fileOf(zip))).toBe('bomb');
});

test('a file that is no zip is refused', async () => {
  expect(await unpack(fileOf(Buffer.alloc(21)))).toBe('not-a-zip');
  expect(await unpack(fileOf(Buffer.alloc(70_000)))).toBe('not-a-zip');
});

test('a zip with any one field damaged is refused, or gives the right bytes', async () => {
  const tiny = Buffer.from('a map, a map, a map');
  const zip = madeZip([map('a.upk', { content: tiny }), map('b.udk', { content: tiny, stored: true })]);
  const path = fileOf(zip);
  const file = await open(path, 'r+');
  const answers = new Set<string>();
  for (let at = 0; at < zip.length - 4; at++) {
    const nearMiss = zip[at] + 1;
    for (const damage of [[0], [0xff], [nearMiss & 0xff], [0xff, 0xff, 0xff, 0xff]]) {
      await file.write(Buffer.from(damage), 0, damage.length, at);
      const answer = await unpack(path);
      if (typeof answer === 'string') answers.add(answer);
      else expect(new Set(Object.values(answer)), `${damage} at ${at}`).toEqual(new Set([sha256(tiny)]));
      await file.write(zip, at, damage.length, at);
    }
  }
  await file.close();
  expect(answers.size).toBeGreaterThan(5);
});
