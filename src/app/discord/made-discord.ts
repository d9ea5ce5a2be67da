// For tests: a Discord that listens as the real one does, and remembers what it is told.
import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import { onTestFinished } from 'vitest';
import { FrameDecoder, jsonFrame, OP } from './ipc-frames';

const WELCOME = jsonFrame(OP.frame, { cmd: 'DISPATCH', evt: 'READY', data: { v: 1 } });

export interface MadeDiscord {
  /** The ids of the apps that introduced themselves. */
  apps: string[];
  /** Each activity it was told to show, or null to show none. */
  activities: unknown[];
  /** What came back for a ping. */
  pongs: string[];
  /** Sends bytes to everybody connected. */
  send(bytes: Buffer): void;
  close(): Promise<void>;
}

/** Listens until the test has ended. `answer` is what it says to an introduction. */
export async function openDiscord(endpoint: string, answer: Buffer = WELCOME): Promise<MadeDiscord> {
  const sockets = new Set<Socket>();
  const discord: MadeDiscord = {
    apps: [],
    activities: [],
    pongs: [],
    send: bytes => sockets.forEach(socket => void socket.write(bytes)),
    async close() {
      for (const socket of sockets) socket.destroy();
      server.close();
    },
  };
  const server = createServer(socket => {
    const decoder = new FrameDecoder();
    sockets.add(socket);
    socket.on('error', () => {});
    socket.on('close', () => sockets.delete(socket));
    socket.on('data', bytes => {
      for (const { body, op } of decoder.push(bytes)) {
        const text = body.toString();
        if (op === OP.pong) discord.pongs.push(text);
        if (op === OP.frame) discord.activities.push(JSON.parse(text).args.activity ?? null);
        if (op !== OP.handshake) continue;
        discord.apps.push(JSON.parse(text).client_id);
        // In pieces, as the system may deliver it.
        socket.write(answer.subarray(0, 5));
        setImmediate(() => socket.write(answer.subarray(5)));
      }
    });
  });
  server.listen(endpoint);
  await once(server, 'listening');
  onTestFinished(() => discord.close());
  return discord;
}
