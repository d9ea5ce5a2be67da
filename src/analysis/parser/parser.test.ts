import asc from 'assemblyscript/asc';
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { sha256 } from '../../shared/sha256';
import {
  parseReplayBytes,
  parserFingerprint,
  ReplayParseError,
  refuseUnverifiedParser,
  setParserWasmBytes,
} from './parser';

/** A parser that answers its input, refuses what begins with "!" and traps on "*". */
const ECHO = `
  let address: usize = 0;
  let length: usize = 0;
  let used = false;
  export function alloc(length: usize): usize { return heap.alloc(length); }
  export function dealloc(address: usize, length: usize): void { heap.free(address); }
  export function parse(from: usize, size: usize, network: i32): i32 {
    if (load<u8>(from) == 42) { used = true; unreachable(); }
    if (used) return 2;
    memory.grow(1);
    address = from;
    length = network ? size : 2;
    return load<u8>(from) == 33 ? 1 : 0;
  }
  export function result_ptr(): usize { return address; }
  export function result_len(): usize { return length; }
  export function clear_result(): void { length = 0; }
`;

let echo: Uint8Array;
beforeAll(async () => {
  const { binary, stderr } = await asc.compileString(ECHO, { runtime: 'stub', use: ['abort='] });
  if (!binary) throw new Error(stderr.toString());
  echo = binary;
});

const bytes = (text: string) => new TextEncoder().encode(text);

describe('the replay parser', () => {
  beforeEach(() => setParserWasmBytes(echo));

  it('answers the whole replay, or only its header', () => {
    const text = `{"properties":{"PlayerName":"Zoë","Id":"${'x'.repeat(200_000)}"}}`;
    expect(parseReplayBytes(bytes(text))).toEqual(JSON.parse(text));
    expect(parseReplayBytes(bytes('{}trailing'), false)).toEqual({});
  });

  it('leaves out of a name what would turn the sentence around it', () => {
    const text = JSON.stringify({ PlayerName: 'Zoë_202e' }).replace('_', '\\u202e');
    expect(parseReplayBytes(bytes(text))).toEqual({ PlayerName: 'Zoë202e' });
    // A player who joins late is first named in a frame.
    const { network_frames } = parseReplayBytes(bytes(`{"network_frames":{"frames":[\n${text}\n]}}`));
    expect([...network_frames!.frames]).toEqual([{ PlayerName: 'Zoë202e' }]);
  });

  it('passes on every line of a refusal', () => {
    const refused = () => parseReplayBytes(bytes('!no replay\nat byte 4'));
    expect(refused).toThrow(new ReplayParseError('!no replay\nat byte 4'));
  });

  it('starts afresh after a crash', () => {
    expect(() => parseReplayBytes(bytes('*'))).toThrow(/^parser crashed: ./);
    expect(parseReplayBytes(bytes('{"a":1}'))).toEqual({ a: 1 });
  });

  it('is known by the bytes of its module, and keeps them when new ones are broken', () => {
    expect(() => setParserWasmBytes(bytes('not a module'))).toThrow(WebAssembly.CompileError);
    expect(parserFingerprint()).toBe(sha256(echo));
  });

  it('never runs a module that failed its integrity check', () => {
    refuseUnverifiedParser('AB'.repeat(32));
    expect(() => parseReplayBytes(bytes('{}'))).toThrow('the replay parser is not the released one');
    expect(() => parseReplayBytes(bytes('{}'), false)).toThrow('the replay parser is not the released one');
    expect(parserFingerprint()).toBe('ab'.repeat(32));
  });
});
