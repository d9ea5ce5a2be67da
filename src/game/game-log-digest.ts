// What the stored log records say together. Lines may have been read twice, and a match is told in pieces.
import type { LogMatch, LogRecord, MmrReading, ReplayExport } from './game-log-records';

/** All lists are oldest first. */
export interface LogDigest {
  matches: readonly LogMatch[];
  mmrReadings: readonly MmrReading[];
  exports: readonly ReplayExport[];
}

export function digestLogRecords(records: readonly LogRecord[]): LogDigest {
  const matches = new Map<string, LogMatch>();
  const readings = new Map<string, MmrReading>();
  const exports = new Map<string, ReplayExport>();
  for (const record of records) {
    if (record.type === 'match') {
      const match = matches.get(record.guid) ?? { ...UNKNOWN_MATCH, guid: record.guid };
      addToMatch(match, record);
      matches.set(record.guid, match);
    } else if (record.type === 'mmr') {
      const { type, ...reading } = record;
      readings.set(`${reading.at} ${reading.playlistId}`, reading);
    } else {
      exports.set(record.id, { id: record.id, at: record.at });
    }
  }
  return { matches: oldestFirst(matches), mmrReadings: oldestFirst(readings), exports: oldestFirst(exports) };
}

const UNKNOWN_MATCH: Omit<LogMatch, 'guid'> = {
  at: 0,
  map: null,
  playlistId: null,
  region: null,
  partySize: null,
  mmrBefore: null,
  tierBefore: null,
  score: null,
  matchSeconds: null,
  endedAt: null,
};
const MATCH_FIELDS = Object.keys(UNKNOWN_MATCH) as (keyof typeof UNKNOWN_MATCH)[];

/** Later records win, but never take away what is known. */
function addToMatch(match: LogMatch, record: Partial<LogMatch>) {
  for (const field of MATCH_FIELDS) {
    const value = record[field] ?? null;
    if (value !== null) Object.assign(match, { [field]: value });
  }
}

/** Leaves out what has no time, such as a match of which only the end is known. */
function oldestFirst<T extends { at: number }>(byKey: Map<string, T>): T[] {
  return [...byKey.values()].filter(({ at }) => at > 0).sort((a, b) => a.at - b.at);
}

/** The record that a line of the store holds, or undefined. */
export function storedLogRecord(value: unknown): LogRecord | undefined {
  const record = value as Partial<Record<string, unknown>> | null | undefined;
  const isValid =
    (record?.type === 'match' && isGuid(record.guid)) ||
    (record?.type === 'mmr' && [record.at, record.mu, record.playlistId].every(Number.isFinite)) ||
    (record?.type === 'export' && isGuid(record.id) && Number.isFinite(record.at));
  return isValid ? (value as LogRecord) : undefined;
}

function isGuid(value: unknown): boolean {
  return typeof value === 'string' && /^[0-9A-F]{32}$/.test(value);
}
