// The parts of an analysis that are large and seldom read: packed in memory as in the file, and read as if they
// weren't.
import { deflateRawSync, inflateRawSync } from 'node:zlib';
import type { MatchAnalysis } from '../../match/match-analysis';
import { decodeMechanics, encodeMechanics, type StoredMechanics } from '../../mechanics/stored-mechanics';
import type { PlayerMatchStats } from '../../stats/match-stats';
import { packHeatmaps, unpackHeatmaps } from './packed-heatmaps';
import { packJson, unpackJson } from './packed-json';

type LargeParts = Required<
  Pick<MatchAnalysis, 'heatmaps' | 'mechanics' | 'accountability' | 'teams' | 'gameTimeline' | 'padCounts'>
> & {
  /** Each player's, though every player has it in the analysis. */
  live: PlayerMatchStats['live'][];
};
type LargePart = keyof LargeParts;

interface Packing<Value> {
  /** Answers null for what wouldn't come out again as it is. */
  pack: (value: Value) => Uint8Array | null;
  unpack: (bytes: Uint8Array) => Value;
}

const PACKINGS: { [Part in LargePart]: Packing<LargeParts[Part]> } = {
  live: {
    pack: live => (live.every(stats => stats) ? packJson(live) : null),
    unpack: bytes => unpackJson(bytes) as LargeParts['live'],
  },
  heatmaps: { pack: packHeatmaps, unpack: unpackHeatmaps },
  mechanics: {
    pack: report => packJson(encodeMechanics(report)),
    unpack: bytes => decodeMechanics(unpackJson(bytes) as StoredMechanics),
  },
  teams: { pack: packJson, unpack: bytes => unpackJson(bytes) as LargeParts['teams'] },
  accountability: { pack: deflate, unpack: inflate },
  gameTimeline: { pack: deflate, unpack: inflate },
  padCounts: { pack: deflate, unpack: inflate },
};
const LARGE_PARTS = Object.keys(PACKINGS) as LargePart[];

/** An analysis as JSON holds it. */
export interface SavedAnalysis {
  /** Also whole, as an older version may have stored it. */
  analysis: MatchAnalysis;
  /** What `analysis` lacks. */
  packed?: PackedParts<string>;
}

interface PackedParts<Bytes> {
  /** All parts, one behind the other: an array for each would take a tenth more room. In JSON as base64. */
  bytes: Bytes;
  lengths: Partial<Record<LargePart, number>>;
}

const PACKED = Symbol('packed');
const INDEX = Symbol('index');
type Packed = PackedParts<Uint8Array>;
type PackedAnalysis = MatchAnalysis & { readonly [PACKED]: Packed };
type PackedPlayer = PlayerMatchStats & { readonly [PACKED]: Packed; readonly [INDEX]: number };

/** Answers another analysis, which holds the same in a third of the room. */
export function packAnalysis(analysis: MatchAnalysis): MatchAnalysis {
  if (PACKED in analysis) return analysis;
  const large: Partial<LargeParts> = { ...analysis, live: analysis.players.map(({ live }) => live) };
  const parts: Uint8Array[] = [];
  const lengths: Packed['lengths'] = {};
  for (const part of LARGE_PARTS) {
    const bytes = large[part] && PACKINGS[part].pack(large[part] as never);
    if (!bytes) continue;
    parts.push(bytes);
    lengths[part] = bytes.length;
  }
  return withParts(smallParts(analysis, lengths), { bytes: Buffer.concat(parts), lengths });
}

export function savedAnalysis(analysis: MatchAnalysis): SavedAnalysis {
  const { bytes, lengths } = (packAnalysis(analysis) as PackedAnalysis)[PACKED];
  const packed = { bytes: Buffer.from(bytes).toString('base64'), lengths };
  return { analysis: smallParts(analysis, lengths), packed };
}

export function readAnalysis({ analysis, packed }: SavedAnalysis): MatchAnalysis {
  if (!packed) return packAnalysis(analysis);
  return withParts(analysis, { bytes: Buffer.from(packed.bytes, 'base64'), lengths: packed.lengths });
}

/** Everything but the packed parts. */
function smallParts(analysis: MatchAnalysis, packed: Packed['lengths']): MatchAnalysis {
  const small = without(analysis, packed);
  return { ...small, players: analysis.players.map(player => without(player, packed)) };
}

/** A copy by spreading would unpack the parts first. */
function without<Whole extends object>(whole: Whole, parts: object): Whole {
  const kept = Object.keys(whole).filter(name => !(name in parts)) as (keyof Whole)[];
  return Object.fromEntries(kept.map(name => [name, whole[name]])) as Whole;
}

function withParts(analysis: MatchAnalysis, { bytes, lengths }: PackedParts<Buffer>): MatchAnalysis {
  // A small buffer is a part of a larger one, which it would keep in memory: hence the copy.
  const packed: Packed = { bytes: new Uint8Array(bytes), lengths };
  Object.defineProperty(analysis, PACKED, { value: packed });
  for (const part in lengths) {
    if (part !== 'live') Object.defineProperty(analysis, part, UNPACKING[part as LargePart]);
  }
  if (!lengths.live) return analysis;
  for (const [index, player] of analysis.players.entries()) {
    Object.defineProperty(player, PACKED, { value: packed });
    Object.defineProperty(player, INDEX, { value: index });
    Object.defineProperty(player, 'live', UNPACKING_LIVE);
  }
  return analysis;
}

// One set of getters for all matches, so that thousands of them share their shape in memory.
const UNPACKING = Object.fromEntries(
  LARGE_PARTS.map(part => [
    part,
    {
      enumerable: true,
      get(this: PackedAnalysis) {
        return unpack(this[PACKED], part);
      },
    },
  ]),
) as Record<LargePart, PropertyDescriptor>;
const UNPACKING_LIVE: PropertyDescriptor & ThisType<PackedPlayer> = {
  enumerable: true,
  get() {
    return unpack(this[PACKED], 'live')[this[INDEX]];
  },
};

/** Whoever reads a part often does so several times in a row, so the last one stays at hand. */
const lastRead: { [part in LargePart]?: { from: Packed; value: unknown } } = {};

function unpack<Part extends LargePart>(packed: Packed, part: Part): LargeParts[Part] {
  let last = lastRead[part];
  if (last?.from !== packed) {
    last = { from: packed, value: PACKINGS[part].unpack(partOf(packed, part)) };
    lastRead[part] = last;
  }
  return last.value as LargeParts[Part];
}

function partOf({ bytes, lengths }: Packed, wanted: LargePart): Uint8Array {
  let start = 0;
  for (const part in lengths) {
    if (part === wanted) break;
    start += lengths[part as LargePart]!;
  }
  return bytes.subarray(start, start + lengths[wanted]!);
}

function deflate(value: unknown): Uint8Array {
  return deflateRawSync(JSON.stringify(value));
}

function inflate<Value>(bytes: Uint8Array): Value {
  return JSON.parse(inflateRawSync(bytes).toString());
}
