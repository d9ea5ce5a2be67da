// Who played what, where, when and for how long, and with which result.
import type { Team } from './timeline';

export type MatchResult = 'win' | 'loss' | 'unknown';

export interface MatchMeta {
  /** The replay's own id, or its file's hash. */
  id: string;
  /** 32 upper-case hexadecimal digits, shared by everyone's replay of the match. */
  matchGuid: string | null;
  fileName: string;
  fileHash: string;
  /** When the match started, in ms; 0 when nothing tells. */
  playedAt: number;
  /** `playedAt` as local time, such as "2024-05-01 18:30". */
  localTime: string;
  localHour: number;
  /** 0 is Sunday. */
  localWeekday: number;
  playlistId: number | null;
  playlist: string;
  ranked: boolean;
  season: number | null;
  matchType: string | null;
  /** The map's code in the game. */
  map: string;
  mapName: string;
  standardArena: boolean;
  teamSize: number;
  score: [blue: number, orange: number];
  winner: Team | null;
  /** Played seconds, overtime included. */
  durationSeconds: number;
  /** In ms; absent when `playedAt` is unknown. */
  endedAt?: number;
  overtime: boolean;
  overtimeSeconds: number;
  replayName: string | null;
  buildVersion: string | null;
  recorderName: string | null;
  /** Who saved the replay: a player index with its key. Never changes, while "me" may be relabelled. */
  recorderPlayer: number | null;
  recorderKey: string | null;
  /** The player counted as the user. */
  mePlayer: number | null;
  meKey: string | null;
  meTeam: Team | null;
  /** From the view of `meTeam`. */
  result: MatchResult;
}
