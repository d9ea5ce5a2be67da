// Writes small replay files for tests, in the game's own format.

/** Collects numbers of any width, the least significant bit first. */
export class BitWriter {
  private readonly bits: number[] = [];

  get length(): number {
    return this.bits.length;
  }

  number(value: number | bigint, width: number): this {
    const whole = BigInt(value);
    for (let bit = 0n; bit < width; bit++) this.bits.push(Number((whole >> bit) & 1n));
    return this;
  }

  flag(value: boolean): this {
    return this.number(value ? 1 : 0, 1);
  }

  float(value: number): this {
    return this.number(new DataView(new Float32Array([value]).buffer).getInt32(0, true), 32);
  }

  /** A number below `limit`, in as few bits as that allows. */
  below(value: number, limit: number): this {
    const width = Math.floor(Math.log2(limit));
    this.number(value, width);
    const rest = value % 2 ** width;
    if (rest + 2 ** width < limit) this.flag(value >= 2 ** width);
    return this;
  }

  text(value: string): this {
    this.number(value.length + 1, 32);
    for (const character of `${value}\0`) this.number(character.charCodeAt(0), 8);
    return this;
  }

  wideText(value: string): this {
    this.number(-(value.length + 1), 32);
    for (const unit of `${value}\0`.split('')) this.number(unit.charCodeAt(0), 16);
    return this;
  }

  bytes(): Uint8Array {
    const bytes = new Uint8Array(Math.ceil(this.bits.length / 8));
    this.bits.forEach((bit, at) => {
      bytes[at >> 3] |= bit << (at & 7);
    });
    return bytes;
  }

  append(other: BitWriter): this {
    for (const bit of other.bits) this.bits.push(bit);
    return this;
  }
}

export interface ReplayParts {
  /** The engine, the licensee and, from 868.18 on, the net version. */
  version?: number[];
  /** Header properties besides those that the frames need. */
  properties?: (header: BitWriter) => void;
  objects?: string[];
  names?: string[];
  /** Classes with their own attributes, parents first: each begins where the one before ends. */
  classes?: [name: string, attributes: string[]][];
  frames?: BitWriter[];
  /** The frames that announce every actor again. */
  keyframes?: number[];
}

export const MAX_CHANNELS = 1023;

export function intProperty(header: BitWriter, key: string, value: number, index = 0): void {
  header.text(key).text('IntProperty').number(4, 32).number(index, 32).number(value, 32);
}

export function writeReplay(parts: ReplayParts): Uint8Array {
  const {
    version = [868, 32, 11],
    objects = [],
    names = [],
    classes = [],
    frames = [],
    keyframes = [],
  } = parts;
  const header = new BitWriter();
  for (const number of version) header.number(number, 32);
  header.text('TAGame.Replay_Soccar_TA');
  intProperty(header, 'NumFrames', frames.length);
  intProperty(header, 'MaxChannels', MAX_CHANNELS);
  parts.properties?.(header);
  header.text('None');

  const stream = new BitWriter();
  const starts = frames.map(frame => {
    const start = stream.length;
    stream.append(frame);
    return start;
  });
  const streamBytes = stream.bytes();

  const body = new BitWriter().number(0, 32).number(keyframes.length, 32);
  for (const frame of keyframes) body.float(0).number(frame, 32).number(starts[frame], 32);
  body.number(streamBytes.length, 32);
  for (const byte of streamBytes) body.number(byte, 8);
  // No debug information, tick marks or packages.
  body.number(0, 3 * 32);
  for (const list of [objects, names]) {
    body.number(list.length, 32);
    for (const text of list) body.text(text);
  }
  body.number(0, 32).number(classes.length, 32);
  let streamId = 0;
  for (const [name, attributes] of classes) {
    body.number(objects.indexOf(name), 32).number(streamId, 32).number(0, 32).number(attributes.length, 32);
    for (const attribute of attributes) body.number(objects.indexOf(attribute), 32).number(streamId++, 32);
  }
  body.number(0, 32);

  const file = new BitWriter();
  for (const section of [header.bytes(), body.bytes()]) {
    file.number(section.length, 32).number(checksum(section), 32);
    for (const byte of section) file.number(byte, 8);
  }
  return file.bytes();
}

function checksum(bytes: Uint8Array): number {
  let sum = 0x10340dfe;
  for (const byte of bytes) {
    sum ^= byte << 24;
    for (let bit = 0; bit < 8; bit++) sum = (sum << 1) ^ (sum < 0 ? 0x04c11db7 : 0);
  }
  return ~sum;
}
