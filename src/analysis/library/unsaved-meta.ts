// Describes a match without a replay like one with, as far as its recording or the game's log can tell.
import type { LogMatch } from '../../game/game-log-records';
import type { RecordedMatch } from '../../game/recorded-match';
import { isStandardArena, mapDisplayName } from '../timeline/maps';
import { formatLocal, type MatchMeta, resultFor } from '../timeline/match-meta';
import { playlistOf, playlistTeamSize } from '../timeline/playlists';
import { seasonAt } from '../timeline/seasons';
import type { Team } from '../timeline/timeline';
import { identityKey } from './identity-key';

/** `isMine` knows the player's own account keys; `log` is the log's view of the match, if there is one. */
export function metaFromRecorded(
  match: RecordedMatch,
  isMine: (key: string) => boolean,
  log?: LogMatch,
): MatchMeta {
  const { guid, recordedAt, arena, score, durationSeconds, overtime, players } = match;
  const playlistId = match.playlistId ?? log?.playlistId ?? null;
  const me = players.findIndex(player => isMine(identityKey(player.primaryId)));
  const meTeam = players[me]?.team ?? null;
  const winner = winnerOf(match);
  return {
    ...metaOf({
      guid,
      playedAt: recordedAt - durationSeconds * 1000,
      playlistId,
      map: arena,
      teamSize: playlistTeamSize(playlistId) ?? largerTeam(match),
    }),
    score,
    winner,
    durationSeconds,
    overtime,
    mePlayer: me < 0 ? null : me,
    meKey: me < 0 ? null : identityKey(players[me].primaryId),
    meTeam,
    result: resultFor(meTeam, winner),
  };
}

export function metaFromLog({ guid, at, playlistId, map, matchSeconds }: LogMatch): MatchMeta {
  const teamSize = playlistTeamSize(playlistId) ?? 0;
  return {
    ...metaOf({ guid, playedAt: at, playlistId, map: map ?? 'unknown', teamSize }),
    durationSeconds: matchSeconds ?? 0,
  };
}

/** A match that was left early has no winner yet, whatever the score. */
function winnerOf({ complete, forfeit, winner, score }: RecordedMatch): Team | null {
  if (!complete && !forfeit) return null;
  if (winner !== null || score[0] === score[1]) return winner;
  return score[0] > score[1] ? 0 : 1;
}

function largerTeam({ players }: RecordedMatch): number {
  const blue = players.filter(player => player.team === 0).length;
  return Math.max(blue, players.length - blue, 1);
}

function metaOf(match: {
  guid: string;
  playedAt: number;
  playlistId: number | null;
  map: string;
  teamSize: number;
}): MatchMeta {
  const { guid, playedAt, playlistId, map, teamSize } = match;
  const local = new Date(playedAt);
  const playlist = playlistOf(playlistId);
  return {
    id: guid,
    matchGuid: guid,
    fileName: '',
    fileHash: '',
    playedAt,
    localTime: formatLocal(playedAt),
    localHour: local.getHours(),
    localWeekday: local.getDay(),
    playlistId,
    playlist: playlist.name,
    ranked: playlist.ranked,
    season: seasonAt(playedAt),
    matchType: 'Online',
    map,
    mapName: mapDisplayName(map),
    standardArena: isStandardArena(map),
    teamSize,
    score: [0, 0],
    winner: null,
    durationSeconds: 0,
    overtime: false,
    overtimeSeconds: 0,
    replayName: null,
    buildVersion: null,
    recorderName: null,
    recorderPlayer: null,
    recorderKey: null,
    mePlayer: null,
    meKey: null,
    meTeam: null,
    result: 'unknown',
  };
}
