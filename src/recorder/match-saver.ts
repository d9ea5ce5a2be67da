// Decides which of the matches that were seen are kept, and keeps them.
import { statSync } from 'node:fs';
import { RecordedMatchStore } from '../analysis/library/sources/recorded-store';
import type { RecordedMatch } from '../game/recorded-match';
import type { LiveMatch } from './match-builder';
import type { ShapeTally } from './shape-tally';

const MIN_MATCH_MS = 60_000;
/** A forfeit is sooner over, but its clock can't have run faster than time. */
const MIN_FORFEIT_SECONDS = 10;
const CLOCK_TOLERANCE_MS = 5000;
// Whatever poses as the game can fill neither the match list nor the disk.
const MAX_MATCHES_PER_HOUR = 12;
const HOUR_MS = 3_600_000;
const MAX_STORE_BYTES = 20 * 1024 * 1024;

interface Refusal {
  code: string;
  reason: string;
}

export interface MatchSaverDeps {
  storeDir: string;
  tally: ShapeTally;
  log: (line: string) => void;
  onSaved: (match: RecordedMatch) => void;
}

export class MatchSaver {
  private readonly store: RecordedMatchStore;
  /** When each match of this run was saved, by id. One that broke off is saved again with its end. */
  private readonly savedAt = new Map<string, number>();

  constructor(private readonly deps: MatchSaverDeps) {
    this.store = new RecordedMatchStore(deps.storeDir);
  }

  /** How many matches were saved since the app started. */
  get count(): number {
    return this.savedAt.size;
  }

  /** "full" when the file of the recorded matches takes no more. */
  save(match: LiveMatch): 'saved' | 'refused' | 'full' {
    const { onSaved, tally } = this.deps;
    const { record } = match;
    const limit = tooShort(match) ?? this.tooMany(record.guid);
    if (limit) return this.refuse(limit);
    if (this.isFull()) return 'full';
    const problem = withoutId(match) ?? this.append(record);
    if (problem) return this.refuse(problem);
    if (!this.savedAt.has(record.guid)) tally.saved();
    this.savedAt.set(record.guid, Date.now());
    onSaved(record);
    return 'saved';
  }

  private refuse({ code, reason }: Refusal): 'refused' {
    this.deps.tally.dropped(code);
    this.deps.log(`Match recording: a match wasn't saved: ${reason}.`);
    return 'refused';
  }

  private isFull(): boolean {
    try {
      return statSync(this.store.file).size >= MAX_STORE_BYTES;
    } catch {
      return false;
    }
  }

  private tooMany(guid: string): Refusal | undefined {
    const others = [...this.savedAt].filter(([id, at]) => id !== guid && Date.now() - at < HOUR_MS);
    if (others.length < MAX_MATCHES_PER_HOUR) return undefined;
    return {
      code: 'hourly-cap',
      reason: 'more than 12 matches in an hour; not recording the rest of this hour',
    };
  }

  private append(record: RecordedMatch): Refusal | undefined {
    try {
      this.store.append(record);
      return undefined;
    } catch (error) {
      return { code: 'save-error', reason: `couldn't write it: ${(error as Error).message}` };
    }
  }
}

function tooShort({ record, startedAt }: LiveMatch): Refusal | undefined {
  const { durationSeconds, forfeit, recordedAt } = record;
  const lastedMs = recordedAt - startedAt;
  const isRealForfeit =
    forfeit &&
    durationSeconds >= MIN_FORFEIT_SECONDS &&
    lastedMs >= durationSeconds * 1000 - CLOCK_TOLERANCE_MS;
  if (lastedMs >= MIN_MATCH_MS || isRealForfeit) return undefined;
  return { code: 'short', reason: 'it lasted less than a minute' };
}

/** Only an id tells that a replay saved later shows the same match. */
function withoutId({ hasPlaceholderId, id, record }: LiveMatch): Refusal | undefined {
  if (id === undefined) {
    const reason = hasPlaceholderId
      ? "the game gave it a placeholder match ID (all one character), so it's treated as an offline match"
      : 'it was an offline match (no match ID), which only a saved replay can count';
    return { code: 'offline', reason };
  }
  if (/^[a-z\d-]+$/i.test(id) && record.guid.length >= 8) return undefined;
  const reason = `the game gave it a match ID in an unexpected form (${id.length} characters)`;
  return { code: 'bad-id', reason };
}
