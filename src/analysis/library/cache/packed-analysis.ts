// The parts of an analysis that are large and seldom read: packed in memory as in the file, and read as if they
// weren't.
import { deflateRawSync, inflateRawSync } from 'node:zlib';
import type { MatchAnalysis } from '../../match/match-analysis';
import { decodeMechanics, encodeMechanics, type StoredMechanics } from '../../mechanics/stored-mechanics';
import { packHeatmaps, unpackHeatmaps } from './packed-heatmaps';
import { isPackedJson, packJson, unpackJson } from './packed-json';

interface Packing<Value> {
  /** Answers null for what wouldn't come out again as it is. */
  pack: (value: Value) => Uint8Array | null;
  unpack: (bytes: Uint8Array) => Value;
}

type LargePart = 'heatmaps' | 'mechanics' | 'accountability' | 'teams' | 'gameTimeline' | 'padCounts';

const PACKINGS: { [Part in LargePart]: Packing<NonNullable<MatchAnalysis[Part]>> } = {
  heatmaps: { pack: packHeatmaps, unpack: unpackHeatmaps },
  mechanics: {
    pack: report => packJson(encodeMechanics(report)),
    unpack: bytes => decodeMechanics(readJson(bytes) as StoredMechanics),
  },
  accountability: { pack: deflate, unpack: inflate },
  teams: { pack: packJson, unpack: bytes => readJson(bytes) as MatchAnalysis['teams'] },
  gameTimeline: { pack: deflate, unpack: inflate },
  padCounts: { pack: deflate, unpack: inflate },
};
const LARGE_PARTS = Object.keys(PACKINGS) as LargePart[];

/** An analysis as JSON holds it. */
export interface SavedAnalysis {
  /** Also whole, as an older version may have stored it. */
  analysis: MatchAnalysis;
  /** What `analysis` lacks, in base64. */
  packed?: Partial<Record<LargePart, string>>;
}

const PACKED = Symbol('packed');
type PackedParts = Partial<Record<LargePart, Uint8Array>>;
type PackedAnalysis = MatchAnalysis & { readonly [PACKED]: PackedParts };

/** Answers another analysis, which holds the same in a third of the room. */
export function packAnalysis(analysis: MatchAnalysis): MatchAnalysis {
  if (PACKED in analysis) return analysis;
  const packed: PackedParts = {};
  for (const part of LARGE_PARTS) {
    const bytes = analysis[part] && PACKINGS[part].pack(analysis[part] as never);
    if (bytes) packed[part] = bytes;
  }
  return withParts(smallParts(analysis, packed), packed);
}

export function savedAnalysis(analysis: MatchAnalysis): SavedAnalysis {
  const { [PACKED]: parts } = packAnalysis(analysis) as PackedAnalysis;
  const packed: SavedAnalysis['packed'] = {};
  for (const part of LARGE_PARTS) if (parts[part]) packed[part] = Buffer.from(parts[part]).toString('base64');
  return { analysis: smallParts(analysis, parts), packed };
}

export function readAnalysis({ analysis, packed }: SavedAnalysis): MatchAnalysis {
  if (!packed) return packAnalysis(analysis);
  const parts: PackedParts = {};
  for (const part of LARGE_PARTS)
    if (packed[part]) parts[part] = ownBytes(Buffer.from(packed[part], 'base64'));
  return withParts(analysis, parts);
}

/** Everything but the packed parts, which a mere copy would unpack. */
function smallParts(analysis: MatchAnalysis, packed: PackedParts): MatchAnalysis {
  const small = Object.keys(analysis).filter(name => !(name in packed)) as (keyof MatchAnalysis)[];
  return Object.fromEntries(small.map(name => [name, analysis[name]])) as unknown as MatchAnalysis;
}

function withParts(analysis: MatchAnalysis, packed: PackedParts): MatchAnalysis {
  Object.defineProperty(analysis, PACKED, { value: packed });
  for (const part of LARGE_PARTS) if (packed[part]) Object.defineProperty(analysis, part, UNPACKING[part]);
  return analysis;
}

/** Whoever reads a part often does so several times in a row, so the last one stays at hand. */
const lastRead: { [part in LargePart]?: { bytes: Uint8Array; value: unknown } } = {};

/** One set for all matches, so that thousands of them share their shape in memory. */
const UNPACKING = Object.fromEntries(
  LARGE_PARTS.map(part => [
    part,
    {
      enumerable: true,
      get(this: PackedAnalysis) {
        const bytes = this[PACKED][part]!;
        let last = lastRead[part];
        if (last?.bytes !== bytes) last = lastRead[part] = { bytes, value: PACKINGS[part].unpack(bytes) };
        return last.value;
      },
    },
  ]),
) as Record<LargePart, PropertyDescriptor>;

/** For what the pages read of every match. Earlier builds deflated that too. */
function readJson(bytes: Uint8Array): unknown {
  return isPackedJson(bytes) ? unpackJson(bytes) : inflate(bytes);
}

function deflate(value: unknown): Uint8Array {
  return ownBytes(deflateRawSync(JSON.stringify(value)));
}

function inflate<Value>(bytes: Uint8Array): Value {
  return JSON.parse(inflateRawSync(bytes).toString());
}

/** A small buffer is a part of a larger one, which it would keep in memory. */
function ownBytes(buffer: Buffer): Uint8Array {
  return new Uint8Array(buffer);
}
