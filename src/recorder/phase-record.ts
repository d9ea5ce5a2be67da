// The small file by which the app that is connected to the game tells the other one what the game is doing.
import { join } from 'node:path';
import { isOneOf } from '../shared/checks';
import { isObject, parseJson } from '../shared/json';
import { fieldsForm, SavedFile } from '../shared/saved-file';
import { LIVE_PHASES, type LivePhase } from './live-phase';

export const PHASE_FILE = 'live-phase.json';
/** Of the files that the two apps exchange, in characters or bytes. */
export const MAX_RECORD_SIZE = 1024;

/** One object, its keys in this order. */
export interface LivePhaseRecord {
  /** Version 1 has no `mm`. */
  v: 1 | 2;
  phase: LivePhase;
  /** When the phase began, in ms. */
  since: number;
  /** When the record was written, in ms. It is written anew every few seconds. */
  beat: number;
  /** Counts the records of one run of the app. */
  seq: number;
  /** A new matchmade match is loading. */
  mm: boolean;
}

export function parsePhaseRecord(text: string): LivePhaseRecord | undefined {
  const record = text.length > MAX_RECORD_SIZE ? undefined : parseJson(text);
  if (!isObject(record)) return undefined;
  const { v, phase, since, beat, seq, mm } = record;
  if (!isOneOf(v, [1, 2]) || !isOneOf(phase, LIVE_PHASES)) return undefined;
  if (![since, beat, seq].every(Number.isFinite) || (v === 2 && typeof mm !== 'boolean')) return undefined;
  return { v, phase, since, beat, seq, mm: v === 2 && mm } as LivePhaseRecord;
}

/** Whether the player wants the overlay, in whichever of the apps they have said so. */
export function overlaySwitch(storeDir: string): SavedFile<{ enabled: boolean }> {
  const form = fieldsForm(({ enabled }) => ({ enabled: enabled === true }), {
    maxBytes: MAX_RECORD_SIZE,
    oneLine: true,
  });
  return new SavedFile(join(storeDir, 'overlay.json'), form);
}
