// Follows what the game is doing through the record that the connected app keeps.
import type { FSWatcher } from 'node:fs';
import { join } from 'node:path';
import type { GameActivity } from '../game/game-monitor';
import { watchFile } from '../game/watch-file';
import { Listeners } from '../shared/listeners';
import { readSmallFile } from '../shared/small-file';
import type { LivePhase } from './live-phase';
import { MAX_RECORD_SIZE, PHASE_FILE, parsePhaseRecord } from './phase-record';

export interface PhaseReading {
  /** "stale" when whoever kept the record has stopped. */
  phase: LivePhase | 'stale';
  /** When the phase began, in ms; 0 when nobody knows. */
  since: number;
  /** There is no record. */
  missing?: true;
  /** A new matchmade match is loading. */
  isMatchmadeLoading?: true;
}

const POLL_MS = 1000;
const STALE_MS = 15_000;
/** The two apps read the same clock, but not at the same moment. */
const SKEW_MS = 2000;

/** `text` is undefined when there is no record. */
export function readingOf(text: string | undefined, now: number, game: GameActivity): PhaseReading {
  if (game === 'not-running') return { phase: 'offline', since: 0 };
  if (text === undefined) return { phase: 'stale', since: 0, missing: true };
  const record = parsePhaseRecord(text);
  if (!record) return { phase: 'unknown', since: 0 };
  const { phase, since, beat, mm } = record;
  if (now - beat > STALE_MS || beat - now > SKEW_MS) return { phase: 'stale', since };
  return { phase, since, ...(mm && phase === 'pre-match' && { isMatchmadeLoading: true }) };
}

export interface PhaseFeedDeps {
  storeDir: string;
  game: () => GameActivity;
  log: (line: string) => void;
}

export class PhaseFeed {
  private readonly listeners = new Listeners<PhaseReading>();
  private reading: PhaseReading = { phase: 'offline', since: 0 };
  private timer: NodeJS.Timeout | undefined;
  private watcher: FSWatcher | undefined;

  constructor(private readonly deps: PhaseFeedDeps) {}

  start(): void {
    if (this.timer) return;
    // Tells of changes sooner than the next poll.
    this.watcher = watchFile(join(this.deps.storeDir, PHASE_FILE), {
      onChange: () => this.check(),
      log: this.deps.log,
      otherwise: 'the 1 s poll carries on',
    });
    this.timer = setInterval(() => this.check(), POLL_MS).unref();
    this.check();
  }

  /** The last reading stays. */
  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.watcher?.close();
    this.watcher = undefined;
  }

  current(): PhaseReading {
    return { ...this.reading };
  }

  /** Answers how to stop listening. */
  onChange(listener: (reading: PhaseReading) => void): () => void {
    return this.listeners.add(listener);
  }

  /** Reads the record now. */
  check(): PhaseReading {
    const { game, storeDir } = this.deps;
    const reading = readingOf(readSmallFile(join(storeDir, PHASE_FILE), MAX_RECORD_SIZE), Date.now(), game());
    if (JSON.stringify(reading) !== JSON.stringify(this.reading)) {
      this.reading = reading;
      this.listeners.tell(this.current());
    }
    return this.current();
  }
}
