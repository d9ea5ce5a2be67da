// What the game's own logs tell of matches, ranks and saved replays. Times are in ms since 1970.

/** A match as the logs know it. Whatever they don't tell is null. */
export interface LogMatch {
  /** 32 upper-case hexadecimal digits, as in a replay's header. */
  guid: string;
  /** When the player joined the match. */
  at: number;
  /** The map's code in the game. */
  map: string | null;
  playlistId: number | null;
  region: string | null;
  partySize: number | null;
  mmrBefore: number | null;
  tierBefore: number | null;
  score: number | null;
  matchSeconds: number | null;
  endedAt: number | null;
}

/** The party leader's rating when a queue for one playlist began. */
export interface MmrReading {
  at: number;
  playlistId: number;
  /** The rating as the game's matchmaking counts it. */
  mu: number;
  /** The rating as the game shows it. */
  mmr: number;
  tier: number | null;
  partySize: number | null;
}

/** A replay that the player saved; `id` is the replay file's name. */
export interface ReplayExport {
  id: string;
  at: number;
}

/** A line of the game-log store. A match is told piece by piece, each record adding what it knows. */
export type LogRecord =
  | ({ type: 'match'; guid: string } & Partial<Omit<LogMatch, 'guid'>>)
  | ({ type: 'mmr' } & MmrReading)
  | ({ type: 'export' } & ReplayExport);

/** Whether a text is an id of a match or replay as the game logs it. */
export function isGuid(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9A-F]{32}$/.test(value);
}
