// The connection to the game's Stats API: looked for as long as it is wanted, and only ever made to the game.
import { connect, type Socket } from 'node:net';
import type { ListenerCheck } from '../game/stats-port';
import { type GameMessage, JsonStream, parseMessage, StreamError } from './message-stream';

const FIRST_RETRY_MS = 5000;
const MAX_RETRY_MS = 60_000;

export interface GameConnectionDeps {
  /** The port on which the game talks, as of now. */
  port: () => number;
  check: (port: number) => Promise<ListenerCheck>;
  onNoGame: (found: Exclude<ListenerCheck, 'ok'>, port: number) => void;
  onOpen: () => void;
  /** The messages of one piece of the stream. */
  onMessages: (messages: GameMessage[]) => void;
  onClose: () => void;
}

export class GameConnection {
  private socket: Socket | undefined;
  private isOpen = false;
  private timer: NodeJS.Timeout | undefined;
  private retryMs = FIRST_RETRY_MS;
  /** Tells a try from later ones: much can happen while the port is looked at. */
  private tries = 0;

  constructor(private readonly deps: GameConnectionDeps) {}

  start(): void {
    this.retryMs = FIRST_RETRY_MS;
    void this.tryToConnect();
  }

  stop(): void {
    this.tries++;
    clearTimeout(this.timer);
    const { socket } = this;
    this.forget();
    socket?.destroy();
  }

  private async tryToConnect(): Promise<void> {
    const { check, onNoGame, port } = this.deps;
    const own = ++this.tries;
    const at = port();
    const found = await check(at).catch(() => 'no-listener' as const);
    if (own !== this.tries) return;
    if (found === 'ok') return this.connect(at);
    onNoGame(found, at);
    this.retryLater();
  }

  private connect(port: number): void {
    const { onMessages, onOpen } = this.deps;
    const stream = new JsonStream();
    const socket = connect(port, '127.0.0.1');
    const isCurrent = () => socket === this.socket;
    this.socket = socket;
    // A letter may arrive in two pieces.
    socket.setEncoding('utf8');
    socket.on('connect', () => {
      if (!isCurrent()) return;
      this.isOpen = true;
      this.retryMs = FIRST_RETRY_MS;
      onOpen();
    });
    socket.on('data', (chunk: unknown) => {
      if (!isCurrent()) return;
      const messages = readMessages(stream, chunk as string);
      if (messages) onMessages(messages);
      else socket.destroy();
    });
    socket.on('error', () => {}); // it closes right after
    socket.on('close', () => {
      if (!isCurrent()) return;
      const { tries } = this;
      this.forget();
      // Whoever was told may have had enough.
      if (tries === this.tries) this.retryLater();
    });
  }

  /** Before the socket goes, so that nothing it still tells counts. */
  private forget(): void {
    this.socket = undefined;
    const wasOpen = this.isOpen;
    this.isOpen = false;
    if (wasOpen) this.deps.onClose();
  }

  private retryLater(): void {
    this.timer = setTimeout(() => void this.tryToConnect(), this.retryMs).unref();
    this.retryMs = Math.min(this.retryMs * 2, MAX_RETRY_MS);
  }
}

/** Undefined when this is not the game's stream. */
function readMessages(stream: JsonStream, chunk: string): GameMessage[] | undefined {
  try {
    return stream.push(chunk).flatMap(message => parseMessage(message) ?? []);
  } catch (error) {
    if (error instanceof StreamError) return undefined;
    throw error;
  }
}
