// Damages real replays at random and watches that the parser module answers every one of them.
// Usage: node parser/fuzz.mjs FOLDER_WITH_REPLAYS [RUNS] [SEED]
import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';

const LONGEST_MS = 1000;
/** Small replays are read in a millisecond; the others take their turn only now and then. */
const SMALL_BYTES = 250_000;
const SHARE_OF_LARGE = 0.01;
const NUMBERS = [
  0, 1, -1, 2, 127, 255, 10_000, -10_000, 65_536, 0x7fffffff, -0x80000000, 0x7f800000, 0x10000000,
];

const [folder, runs = '100000', firstSeed = '1'] = process.argv.slice(2);
if (!folder) {
  console.error('usage: node parser/fuzz.mjs FOLDER_WITH_REPLAYS [RUNS] [SEED]');
  process.exit(2);
}
const module = new WebAssembly.Module(
  fs.readFileSync(new URL('../dist/replay-parser.wasm', import.meta.url)),
);
const replays = fs
  .readdirSync(folder)
  .filter(name => name.endsWith('.replay'))
  .map(name => fs.readFileSync(path.join(folder, name)));
const small = replays.filter(bytes => bytes.length <= SMALL_BYTES);
const largest = Math.max(...replays.map(bytes => bytes.length));
/** What the text and the tables of the largest replay take at the very most. */
const mostMemory = 64 * largest;

let state = 0;
/** A whole number from 0 to `below` - 1, the same ones again for the same seed. */
function random(below) {
  state = (state + 0x6d2b79f5) | 0;
  let mixed = Math.imul(state ^ (state >>> 15), state | 1);
  mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
  return ((mixed ^ (mixed >>> 14)) >>> 0) % below;
}

/** Somewhere in the file, but often in the header or in the lists behind the stream, which steer everything. */
function place(bytes) {
  const headerEnd = Math.min(bytes.length, 8 + bytes.readUInt32LE(0));
  const zone = random(3);
  if (zone === 0) return random(headerEnd);
  if (zone === 1) return bytes.length - 1 - random(Math.ceil(bytes.length / 8));
  return random(bytes.length);
}

function damage(original) {
  let bytes = Buffer.from(original);
  for (let changes = 1 + random(4); changes > 0 && bytes.length > 16; changes--) {
    const at = place(bytes);
    const kind = random(12);
    if (kind < 4) bytes[at] ^= 1 << random(8);
    else if (kind < 6) bytes[at] = random(256);
    else if (kind < 9) bytes.writeInt32LE(NUMBERS[random(NUMBERS.length)], Math.min(at, bytes.length - 4));
    else if (kind < 10) bytes.copy(bytes, at, place(bytes), place(bytes));
    else if (kind < 11) bytes = Buffer.concat([bytes.subarray(0, at), bytes.subarray(at + 1 + random(64))]);
    else if (random(4) === 0) bytes = bytes.subarray(0, at);
  }
  return bytes;
}

function parse(parser, bytes, network) {
  const address = parser.alloc(bytes.length);
  new Uint8Array(parser.memory.buffer).set(bytes, address);
  const refused = parser.parse(address, bytes.length, network) !== 0;
  const text = Buffer.from(parser.memory.buffer, parser.result_ptr(), parser.result_len()).toString();
  parser.clear_result();
  return { refused, text };
}

function complaint(bytes, network) {
  const start = performance.now();
  try {
    const { refused, text } = parse(parser, bytes, network);
    if (refused && text.length === 0) return 'refused without a reason';
    if (!refused) JSON.parse(text);
  } catch (error) {
    return String(error);
  }
  if (performance.now() - start > LONGEST_MS) return `took ${Math.round(performance.now() - start)} ms`;
  if (parser.memory.buffer.byteLength > mostMemory) return `needs ${parser.memory.buffer.byteLength} bytes`;
  return '';
}

let parser = new WebAssembly.Instance(module).exports;
let complaints = 0;
for (let seed = Number(firstSeed), end = seed + Number(runs); seed < end; seed++) {
  state = Math.imul(seed, 0x9e3779b1);
  const choice = random(1000) < 1000 * SHARE_OF_LARGE || small.length === 0 ? replays : small;
  const bytes = damage(choice[random(choice.length)]);
  const trouble = complaint(bytes, random(10) > 0 ? 1 : 0);
  if (!trouble) continue;
  complaints++;
  const file = path.join(os.tmpdir(), `damaged-${seed}.replay`);
  fs.writeFileSync(file, bytes);
  console.log(`seed ${seed}: ${trouble} (${file})`);
  parser = new WebAssembly.Instance(module).exports;
}
console.log(
  `${runs} damaged replays, ${complaints} complaints, ${parser.memory.buffer.byteLength >> 20} MB of memory`,
);
process.exitCode = complaints > 0 ? 1 : 0;
