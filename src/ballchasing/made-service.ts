// A made-up Ballchasing for tests, on this computer. It keeps what is uploaded and knows replays again.
import { randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { sha256 } from '../shared/sha256';

/** A status, or what goes wrong before an answer is complete. "cut" takes the replay and hangs up. */
export type MadeAnswer = number | 'hang' | 'cut' | 'redirect';

export interface MadeUpload {
  key: string;
  hash: string;
  fileName: string;
  visibility: string | null;
  group: string | null;
  status: MadeAnswer;
}

export class MadeService {
  /** Every upload in the order it came, whatever became of it. */
  readonly uploads: MadeUpload[] = [];
  /** The ids of the replays it keeps, by the hash of their content. */
  readonly replays = new Map<string, string>();
  /** Answers to the next uploads; without one, they are taken. */
  readonly nextUploads: MadeAnswer[] = [];
  /** Answers to every key check, while set. */
  pingAnswer?: MadeAnswer;
  pings = 0;
  /** Keys that it refuses. */
  readonly refusedKeys = new Set<string>();
  headers: Record<string, string> = {};
  /** How long it thinks about each upload. */
  delayMs = 0;
  private readonly server = createServer((request, response) => {
    this.answer(request, response).catch(() => response.destroy());
  });

  async listen(): Promise<this> {
    await new Promise<void>(resolve => this.server.listen(0, '127.0.0.1', resolve));
    return this;
  }

  get site(): string {
    return `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
  }

  async close(): Promise<void> {
    this.server.closeAllConnections();
    await new Promise(resolve => this.server.close(resolve));
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const key = request.headers.authorization ?? '';
    const url = new URL(request.url ?? '', this.site);
    if (request.method === 'GET' && url.pathname === '/api/') {
      this.pings++;
      const answer = this.refusedKeys.has(key) ? 401 : (this.pingAnswer ?? 200);
      return this.reply(response, answer, { name: 'Made Player', type: 'regular' });
    }
    if (request.method !== 'POST' || url.pathname !== '/api/v2/upload') return this.reply(response, 404, {});

    const upload = await readUpload(request);
    if (this.delayMs > 0) await new Promise(resolve => setTimeout(resolve, this.delayMs));
    const known = this.replays.get(upload.hash);
    const planned = this.refusedKeys.has(key) ? 401 : this.nextUploads.shift();
    const status = planned ?? (known ? 409 : 201);
    const id = known ?? randomUUID();
    if (status === 201 || status === 'cut') this.replays.set(upload.hash, id);
    const { searchParams } = url;
    this.uploads.push({
      key,
      ...upload,
      visibility: searchParams.get('visibility'),
      group: searchParams.get('group'),
      status,
    });
    const isTaken = status === 201 || status === 409 || status === 'cut';
    // Error texts that quote the key must not reach a log.
    return this.reply(response, status, isTaken ? { id } : { error: `made refusal of ${key}` });
  }

  private reply(response: ServerResponse, answer: MadeAnswer, body: object): void {
    if (answer === 'hang') return;
    const text = JSON.stringify(body);
    if (answer === 'cut') {
      response.writeHead(201, { 'content-length': text.length });
      response.write(text.slice(0, 5), () => response.destroy());
    } else if (answer === 'redirect') {
      response.writeHead(302, { location: `${this.site}/elsewhere` }).end();
    } else {
      response.writeHead(answer, { 'content-type': 'application/json', ...this.headers }).end(text);
    }
  }
}

async function readUpload(request: IncomingMessage): Promise<{ hash: string; fileName: string }> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  const form = await new Response(Buffer.concat(chunks), {
    headers: { 'content-type': request.headers['content-type'] ?? '' },
  }).formData();
  const file = form.get('file') as File;
  return { hash: sha256(Buffer.from(await file.arrayBuffer())), fileName: file.name };
}
