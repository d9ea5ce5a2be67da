// A match as its player sees it: who is "you", a teammate or an opponent.
import type { MatchAnalysis } from '../../match/match-analysis';
import type { MatchTrack } from '../../match/match-track';
import type { Team } from '../../timeline/timeline';

/** The sides go by their colours while it isn't known who "me" is. */
export type Whose = 'you' | 'teammate' | 'team' | 'opponent' | 'blue' | 'orange';

export interface Viewpoint {
  track: MatchTrack;
  /** In the order of the track's players. */
  players: readonly { key: string; name: string; team: Team }[];
  /** Null when it isn't known who "me" is. */
  me: number | null;
  myTeam: Team | null;
}

export function viewpointOf(track: MatchTrack, { meta, players }: MatchAnalysis): Viewpoint {
  return { track, players, me: meta.mePlayer, myTeam: meta.meTeam };
}

export function whoseIs(view: Viewpoint, player: number): Whose {
  if (player === view.me) return 'you';
  const side = whoseSide(view, view.players[player].team);
  return side === 'team' ? 'teammate' : side;
}

export function whoseSide({ myTeam }: Viewpoint, team: Team): Whose {
  if (myTeam === null) return team === 0 ? 'blue' : 'orange';
  return team === myTeam ? 'team' : 'opponent';
}

/** As a sentence names the player in its middle. */
export function nameIn({ me, players }: Viewpoint, player: number): string {
  return player === me ? 'you' : players[player].name;
}

/** While it isn't known who "me" is, every goal counts as scored. */
export function isForMe({ myTeam }: Viewpoint, { team }: { team: Team }): boolean {
  return myTeam === null || team === myTeam;
}
