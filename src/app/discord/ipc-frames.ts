// The messages that apps exchange with Discord on this computer: a code, a length, and a JSON text.
import { asObject, isObject, parseJson } from '../../shared/json';

export const OP = { handshake: 0, frame: 1, close: 2, ping: 3, pong: 4 };

export interface IpcFrame {
  op: number;
  body: Buffer;
}

const HEADER_BYTES = 8;
const MAX_BODY_BYTES = 65_536;

export function encodeFrame({ body, op }: IpcFrame): Buffer {
  const header = Buffer.alloc(HEADER_BYTES);
  header.writeUInt32LE(op, 0);
  header.writeUInt32LE(body.length, 4);
  return Buffer.concat([header, body]);
}

export function jsonFrame(op: number, message: object): Buffer {
  return encodeFrame({ op, body: Buffer.from(JSON.stringify(message)) });
}

/** Cuts what one connection brings into its frames. After an error the connection is of no use. */
export class FrameDecoder {
  private rest: Buffer = Buffer.alloc(0);

  push(bytes: Buffer): IpcFrame[] {
    const frames: IpcFrame[] = [];
    this.rest = Buffer.concat([this.rest, bytes]);
    while (this.rest.length >= HEADER_BYTES) {
      const op = this.rest.readUInt32LE(0);
      const end = HEADER_BYTES + this.rest.readUInt32LE(4);
      if (op > OP.pong) throw new Error(`opcode ${op}`);
      if (end > HEADER_BYTES + MAX_BODY_BYTES) throw new Error(`length over ${MAX_BODY_BYTES}`);
      if (this.rest.length < end) break;
      frames.push({ op, body: this.rest.subarray(HEADER_BYTES, end) });
      this.rest = this.rest.subarray(end);
    }
    return frames;
  }
}

export interface DiscordMessage {
  /** What the message answers, such as "SET_ACTIVITY", or "DISPATCH" for news. */
  cmd?: unknown;
  /** Such as "READY" or "ERROR". */
  evt?: unknown;
  /** Why Discord refuses something. */
  code?: number;
}

/** Empty when the body is no message. */
export function parseMessage(body: Buffer): DiscordMessage {
  const { cmd, data, evt, ...fields } = asObject(parseJson(body.toString()));
  const { code } = isObject(data) ? data : fields;
  return { cmd, evt, ...(typeof code === 'number' && { code }) };
}
