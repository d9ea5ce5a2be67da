// What the upload history shows of a replay: its name, map, mode, score and when it was played.
import { parseReplayBytes } from '../analysis/parser/parser';
import { isText, isWithin } from '../shared/checks';

export interface ReplayHeaderMeta {
  name?: string;
  /** The map's code in the game. */
  map?: string;
  teamSize?: number;
  /** Local time, as in "2026-11-22T18:03:12". */
  playedAt?: string;
  /** Blue's goals. Both scores are there, or none. */
  team0Score?: number;
  /** Orange's goals. */
  team1Score?: number;
}

/** Empty for a replay that can't be read: it is uploaded all the same. */
export function readReplayMeta(replay: Uint8Array): ReplayHeaderMeta {
  let header: Record<string, unknown>;
  try {
    header = parseReplayBytes(replay, false).properties;
  } catch {
    return {};
  }
  const { ReplayName, MapName, TeamSize, Team0Score, Team1Score } = header;
  const date = /^(\d{4}-\d\d-\d\d) (\d\d)-(\d\d)-(\d\d)$/.exec(String(header.Date));
  // The game leaves out a score of 0.
  const hasScore = isWithin(Team0Score, 0) || isWithin(Team1Score, 0);
  return {
    ...(isText(ReplayName, /./) && { name: ReplayName }),
    ...(isText(MapName, /./) && { map: MapName }),
    ...(isWithin(TeamSize, 1, 9) && { teamSize: TeamSize }),
    ...(date && { playedAt: `${date[1]}T${date[2]}:${date[3]}:${date[4]}` }),
    ...(hasScore && { team0Score: Number(Team0Score ?? 0), team1Score: Number(Team1Score ?? 0) }),
  };
}
