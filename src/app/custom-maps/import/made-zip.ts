// For tests: zip files as other programs write them, and ones that no honest program would.
import { crc32, deflateRawSync } from 'node:zlib';

export interface MadeEntry {
  name: string;
  content?: Uint8Array;
  /** Kept as it is. */
  stored?: boolean;
  /** What the entry says of itself in place of the truth. */
  claims?: {
    size?: number;
    compressedSize?: number;
    flags?: number;
    method?: number;
    mode?: number;
    crc?: number;
  };
}

export function madeZip(entries: readonly MadeEntry[], comment = ''): Buffer {
  const parts: Buffer[] = [];
  const headers: Buffer[] = [];
  let at = 0;
  for (const { claims = {}, content = Buffer.alloc(0), name, stored } of entries) {
    const data = stored ? Buffer.from(content) : deflateRawSync(content);
    const nameBytes = Buffer.from(name);
    const shared = Buffer.alloc(26);
    shared.writeUInt16LE(20, 0);
    shared.writeUInt16LE(claims.flags ?? 0x0800, 2);
    shared.writeUInt16LE(claims.method ?? (stored ? 0 : 8), 4);
    shared.writeUInt32LE(claims.crc ?? crc32(content), 10);
    shared.writeUInt32LE(claims.compressedSize ?? data.length, 14);
    shared.writeUInt32LE(claims.size ?? content.length, 18);
    shared.writeUInt16LE(nameBytes.length, 22);
    const rest = Buffer.alloc(14);
    rest.writeUInt32LE((claims.mode ?? 0) * 0x10000, 6);
    rest.writeUInt32LE(at, 10);
    headers.push(signed('PK\x01\x02', Buffer.from([20, 3])), shared, rest, nameBytes);
    const local = Buffer.concat([signed('PK\x03\x04', shared), nameBytes, data]);
    parts.push(local);
    at += local.length;
  }
  const directory = Buffer.concat(headers);
  const end = Buffer.alloc(18);
  end.writeUInt16LE(entries.length, 4);
  end.writeUInt16LE(entries.length, 6);
  end.writeUInt32LE(directory.length, 8);
  end.writeUInt32LE(at, 12);
  end.writeUInt16LE(comment.length, 16);
  return Buffer.concat([...parts, directory, signed('PK\x05\x06', end), Buffer.from(comment)]);
}

function signed(signature: string, record: Buffer): Buffer {
  return Buffer.concat([Buffer.from(signature, 'latin1'), record]);
}
