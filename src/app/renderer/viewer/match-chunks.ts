// The minutes of a match that the viewer holds. A long match never lies in the page as a whole: minutes are asked
// for as the playhead needs them, and those not needed for longest go.
import { waitToAskAgain } from '../latest';
import type { Bounds } from './playhead';

const CHUNK_SECONDS = 60;
/** Seconds asked for beyond a chunk's end, so that its last frames have one to move towards. */
const CHUNK_OVERLAP = 0.1;
const MAX_CHUNKS = 4;
/** Seconds before a chunk's end at which the next one is fetched ahead. */
const FETCH_AHEAD = 10;

/** One minute, or why there is none: "busy" is worth asking again. */
export type ChunkAnswer<Chunk> = Chunk | { busy: true } | { unavailable: string };

export interface ChunkNews<Chunk> {
  /** A chunk has come. */
  onChunk: (chunk: Chunk) => void;
  /** The match can't be read now; a sentence for the player. */
  onTrouble: (text: string) => void;
}

interface Held<Chunk> {
  chunk: Chunk;
  start: number;
  end: number;
}

export class MatchChunks<Chunk extends object> {
  /** By start in ms, the one not needed for longest first. */
  private readonly held = new Map<number, Held<Chunk>>();
  private readonly onTheirWay = new Map<number, Promise<Chunk | undefined>>();
  private isClosed = false;

  constructor(
    /** Such as "replay". */
    private readonly what: string,
    private readonly request: (startT: number, endT: number) => Promise<ChunkAnswer<Chunk>>,
    private readonly news: ChunkNews<Chunk>,
  ) {}

  /** What is loaded. */
  get windows(): readonly { start: number; end: number }[] {
    return [...this.held.values()];
  }

  /** The chunk of that time, if it is here. */
  at(t: number, bounds: Bounds): Chunk | undefined {
    return this.held.get(inMs(chunkRange(t, bounds).start))?.chunk;
  }

  /** Gets the chunk of that time, and soon enough the one after it; undefined when it can't be had now. */
  async load(t: number, bounds: Bounds): Promise<Chunk | undefined> {
    const { end, start } = chunkRange(t, bounds);
    const chunk = await this.fetch(start, end);
    if (chunk && end - t < FETCH_AHEAD && end < bounds.lastT) {
      void this.fetch(end, Math.min(bounds.lastT, end + CHUNK_SECONDS));
    }
    return chunk;
  }

  /** Gets the minute from `start` on, for a match whose length isn't known yet. */
  loadFirst(start: number): Promise<Chunk | undefined> {
    return this.fetch(start, start + CHUNK_SECONDS);
  }

  close(): void {
    this.isClosed = true;
    this.held.clear();
  }

  private fetch(from: number, to: number): Promise<Chunk | undefined> {
    const key = inMs(from);
    const known = this.held.get(key);
    if (known) {
      this.held.delete(key);
      this.held.set(key, known);
      return Promise.resolve(known.chunk);
    }
    const start = key / 1000;
    const end = Math.min(start + CHUNK_SECONDS, inMs(to) / 1000) + CHUNK_OVERLAP;
    let answer = this.onTheirWay.get(key);
    if (!answer) {
      answer = this.get(key, start, end);
      this.onTheirWay.set(key, answer);
    }
    return answer;
  }

  private async get(key: number, start: number, end: number): Promise<Chunk | undefined> {
    const answer = await this.ask(start, end);
    if (this.isClosed) return undefined;
    if ('unavailable' in answer) {
      // Every picture drawn asks for what is missing: the next question waits a moment.
      void waitToAskAgain().then(() => this.onTheirWay.delete(key));
      this.news.onTrouble(answer.unavailable);
      return undefined;
    }
    this.onTheirWay.delete(key);
    this.held.set(key, { chunk: answer, start, end });
    const [oldest] = this.held.keys();
    if (this.held.size > MAX_CHUNKS) this.held.delete(oldest);
    this.news.onChunk(answer);
    return answer;
  }

  private async ask(startT: number, endT: number): Promise<Chunk | { unavailable: string }> {
    try {
      while (true) {
        const answer = await this.request(startT, endT);
        if (!('busy' in answer)) return answer;
        await waitToAskAgain();
        if (this.isClosed) return { unavailable: '' };
      }
    } catch (error) {
      console.error(
        `3D replay: couldn't load the ${this.what} ${startT}-${endT}: ${(error as Error).message}`,
      );
      return { unavailable: `Couldn't load the ${this.what}.` };
    }
  }
}

/** Minutes counted from the match's first frame. */
function chunkRange(t: number, { firstT, lastT }: Bounds): { start: number; end: number } {
  const start = firstT + Math.max(0, Math.floor((t - firstT) / CHUNK_SECONDS)) * CHUNK_SECONDS;
  return { start, end: Math.min(lastT, start + CHUNK_SECONDS) };
}

function inMs(seconds: number): number {
  return Math.round(1000 * seconds);
}
