// The messages of the game's Stats API: one endless stream of JSON objects, cut anywhere on its way.
import { withoutDirectionMarks } from '../shared/direction-marks';
import { isObject, parseJson } from '../shared/json';

const MAX_MESSAGE_CHARS = 1_048_576;
const MAX_NAME_CHARS = 64;

/** Whoever sends this is not the game, or can't be followed any longer. */
export class StreamError extends Error {
  override readonly name = 'StreamError';
}

/** Cuts the text of one connection into its objects. After an error the connection is of no use. */
export class JsonStream {
  /** The message that hasn't ended yet. */
  private begun = '';
  private depth = 0;
  private inString = false;
  private escaped = false;

  /** Answers the messages that end in this piece of text. */
  push(chunk: string): unknown[] {
    const messages: unknown[] = [];
    let start = 0;
    for (let i = 0; i < chunk.length; i++) {
      if (this.depth > 0) {
        if (!this.endsAt(chunk[i])) continue;
        messages.push(parseWhole(this.begun + chunk.slice(start, i + 1)));
        this.begun = '';
      } else if (chunk[i] === '{') {
        this.depth = 1;
        start = i;
      } else if (!/[\s\0]/.test(chunk[i])) {
        throw new StreamError('Unexpected data between messages');
      }
    }
    if (this.depth > 0) this.begun += chunk.slice(start);
    if (this.begun.length > MAX_MESSAGE_CHARS) throw new StreamError('Message too large');
    return messages;
  }

  /** Whether a message ends with its next character. */
  private endsAt(char: string): boolean {
    if (this.escaped) this.escaped = false;
    else if (this.inString) {
      if (char === '\\') this.escaped = true;
      else if (char === '"') this.inString = false;
    } else if (char === '"') this.inString = true;
    else if (char === '{' || char === '[') this.depth++;
    else if (char === '}' || char === ']') this.depth--;
    return this.depth === 0;
  }
}

function parseWhole(text: string): unknown {
  if (text.length > MAX_MESSAGE_CHARS + 1) throw new StreamError('Message too large');
  const message = parseJson(text);
  if (message === undefined) throw new StreamError('Malformed message');
  return message;
}

export interface GameMessage {
  event: string;
  data: Record<string, unknown>;
}

/** Undefined for anything that names no event. The game sends some of its data as a JSON text. */
export function parseMessage(message: unknown): GameMessage | undefined {
  if (!isObject(message)) return undefined;
  const event = nameOf(message.Event);
  const data = typeof message.Data === 'string' ? parseJson(message.Data) : (message.Data ?? {});
  if (event === undefined || data === undefined) return undefined;
  return { event, data: isObject(data) ? data : {} };
}

/** Names and ids from the game are kept short. An empty one is none. */
export function nameOf(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined;
  return withoutDirectionMarks(value.slice(0, MAX_NAME_CHARS)) || undefined;
}
