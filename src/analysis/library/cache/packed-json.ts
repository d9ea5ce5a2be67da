// JSON values in bytes that are read several times faster than JSON text: some pages read a part of every match.
import { isObject } from '../../../shared/json';

/** What a value's first byte tells. From `WHOLE` on the rest of the byte is a whole number itself. */
const NULL = 0;
const FALSE = 1;
const TRUE = 2;
const TEXT = 3;
const LIST = 4;
const OBJECT = 5;
const DOUBLE = 6;
/** For each of `SCALES` a kind for numbers that are whole on it, and one for the same below zero. */
const SCALED = 7;
const WHOLE = 11;

/** Most numbers of an analysis have two decimals, its statistics four. */
const SCALES = [100, 10_000];

/** Counts carry seven bits in each byte, the lowest first; this one says that more follow. */
const MORE = 0x80;
const MAX_COUNT = 2 ** 49;

const double = new DataView(new ArrayBuffer(8));

export function packJson(value: unknown): Uint8Array {
  const values: number[] = [];
  const texts = new Map<string, number>();

  const writeCount = (count: number, to = values) => {
    let rest = count;
    for (; rest >= MORE; rest = Math.floor(rest / MORE)) to.push((rest % MORE) | MORE);
    to.push(rest);
  };
  const writeText = (text: string) => {
    if (!texts.has(text)) texts.set(text, texts.size);
    writeCount(texts.get(text)!);
  };
  const writeNumber = (number: number) => {
    const size = Math.abs(number);
    const scale = SCALES.findIndex(scale => {
      const count = Math.round(size * scale);
      return count < MAX_COUNT && count / scale === size;
    });
    if (Number.isInteger(number) && number >= 0 && number <= 0xff - WHOLE) {
      values.push(WHOLE + number);
    } else if (scale >= 0) {
      values.push(SCALED + 2 * scale + (number < 0 ? 1 : 0));
      writeCount(Math.round(size * SCALES[scale]));
    } else {
      double.setFloat64(0, number);
      values.push(DOUBLE, ...new Uint8Array(double.buffer));
    }
  };
  const write = (value: unknown) => {
    if (typeof value === 'boolean') {
      values.push(value ? TRUE : FALSE);
    } else if (typeof value === 'string') {
      values.push(TEXT);
      writeText(value);
    } else if (typeof value === 'number' && Number.isFinite(value)) {
      writeNumber(value);
    } else if (Array.isArray(value)) {
      values.push(LIST);
      writeCount(value.length);
      value.forEach(write);
    } else if (isObject(value)) {
      const fields = Object.entries(value).filter(([, field]) => field !== undefined);
      values.push(OBJECT);
      writeCount(fields.length);
      for (const [name, field] of fields) {
        writeText(name);
        write(field);
      }
    } else {
      values.push(NULL);
    }
  };

  write(value);
  const table = new TextEncoder().encode(JSON.stringify([...texts.keys()]));
  const head: number[] = [];
  writeCount(table.length, head);
  const bytes = new Uint8Array(head.length + table.length + values.length);
  bytes.set(head);
  bytes.set(table, head.length);
  bytes.set(values, head.length + table.length);
  return bytes;
}

export function unpackJson(bytes: Uint8Array): unknown {
  let at = 0;

  const readCount = () => {
    let count = 0;
    let worth = 1;
    for (; bytes[at] >= MORE; worth *= MORE) count += (bytes[at++] - MORE) * worth;
    return count + bytes[at++] * worth;
  };
  const read = (): unknown => {
    const kind = bytes[at++];
    if (kind >= WHOLE) return kind - WHOLE;
    if (kind >= SCALED) {
      const size = readCount() / SCALES[(kind - SCALED) >> 1];
      return (kind - SCALED) % 2 === 0 ? size : -size;
    }
    switch (kind) {
      case TEXT:
        return texts[readCount()];
      case DOUBLE:
        for (let byte = 0; byte < 8; byte++) double.setUint8(byte, bytes[at++]);
        return double.getFloat64(0);
      case LIST: {
        const list = new Array<unknown>(readCount());
        for (let i = 0; i < list.length; i++) list[i] = read();
        return list;
      }
      case OBJECT: {
        const object: Record<string, unknown> = {};
        for (let fields = readCount(); fields > 0; fields--) {
          const name = texts[readCount()];
          object[name] = read();
        }
        return object;
      }
      default:
        return kind === NULL ? null : kind === TRUE;
    }
  };

  const tableLength = readCount();
  const table = bytes.subarray(at, at + tableLength);
  const texts: string[] = JSON.parse(new TextDecoder().decode(table));
  at += tableLength;
  return read();
}
