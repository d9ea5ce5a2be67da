// How far the game's log of one run has been read, and what its last lines left open.
import { isNumberOrNull, isText } from '../shared/checks';
import { isObject } from '../shared/json';
import { isGuid } from './game-log-records';

/** What has to be kept of one run of the game to read on in its log. Times are in ms since 1970. */
export interface SessionState {
  /** Bytes of the log already read; always the start of a line. */
  offset: number;
  /** When the log's clock stood at 0. Lines are stamped in seconds since then. */
  base: number | null;
  /** The map of the match being played. */
  map: string | null;
  queue: LogQueue | null;
  /** The match server that the player was last sent to. */
  join: { playlistId: number; region: string } | null;
  /** The match whose end has not been logged yet. */
  current: string | null;
  /** The last matches whose end was taken: the game can log it again. */
  scored: string[];
  /** Which log folder it was read from, and when. */
  folder?: string;
  seen?: number;
}

/** A search for a match, told in several lines. */
export interface LogQueue {
  /** 0 when unknown. */
  at: number;
  mu: number | null;
  tier: number | null;
  playlists: number[];
  party: number | null;
}

export function newSession(): SessionState {
  return { offset: 0, base: null, map: null, queue: null, join: null, current: null, scored: [] };
}

/** The session that a stored value holds, or undefined when any of it is not as it was written. */
export function validSessionState(value: unknown): SessionState | undefined {
  if (!isObject(value)) return undefined;
  const { offset, base, map, queue, join, current, scored, folder, seen } = value;
  const isValid =
    Number.isSafeInteger(offset) &&
    Number(offset) >= 0 &&
    isNumberOrNull(base) &&
    (map === null || isText(map, /^\w{1,64}$/)) &&
    (queue === null || isQueue(queue)) &&
    (join === null || isJoin(join)) &&
    (current === null || isGuid(current)) &&
    Array.isArray(scored) &&
    scored.every(isGuid) &&
    (folder === undefined || isText(folder, /^.{1,1024}$/s)) &&
    (seen === undefined || Number.isFinite(seen));
  if (!isValid) return undefined;
  const session = { offset, base, map, queue, join, current, scored } as SessionState;
  if (folder !== undefined) session.folder = folder as string;
  if (seen !== undefined) session.seen = seen as number;
  return session;
}

function isQueue(value: unknown): value is LogQueue {
  return (
    isObject(value) &&
    Number.isFinite(value.at) &&
    isNumberOrNull(value.mu) &&
    isNumberOrNull(value.tier) &&
    isNumberOrNull(value.party) &&
    Array.isArray(value.playlists) &&
    value.playlists.every(Number.isFinite)
  );
}

function isJoin(value: unknown): value is SessionState['join'] {
  return isObject(value) && Number.isFinite(value.playlistId) && isText(value.region, /^[A-Z]{2,6}$/);
}
