// Picks the one account of which the player is asked whether it is theirs.
import type { RecordedPlayer } from '../../../game/recorded-match';
import { PLAYLISTS } from '../../match/playlists';
import { identityKey } from './identity-key';

export interface IdentityProposal {
  key: string;
  /** The account's last known name, or an empty text. */
  name: string;
  games: number;
}

export interface IdentityProposalInput {
  /** The account keys that are known to be the player's. */
  me: Iterable<string>;
  /** Those of which the player said no. */
  declined: Iterable<string>;
  recorded: readonly {
    playlistId: number | null;
    localPrimaryId?: string;
    players: readonly Pick<RecordedPlayer, 'name' | 'primaryId'>[];
  }[];
  replays: readonly {
    playlistId: number | null;
    recorderKey: string | null;
    players: readonly { key: string; name: string }[];
  }[];
}

const RECORDED_PROPOSAL_MIN = 3;
const REPLAY_PROPOSAL_MIN = 5;
/** Private, season, exhibition, training, workshop, custom tournament, local, FaceIt and tournament matches. */
const NOT_MATCHMAKING = new Set([6, 7, 8, 9, 19, 22, 24, 26, 34]);

/**
 * The account that played on this computer, or else the one found in most replays that nobody known saved.
 * Those can be a friend's, so they need more games. Null when there is nothing to ask.
 */
export function proposeIdentity(input: IdentityProposalInput): IdentityProposal | null {
  const me = lowerCaseSet(input.me);
  const unclaimed = input.replays.filter(
    ({ playlistId, recorderKey, players }) =>
      recorderKey === null &&
      isMatchmakingPlaylist(playlistId) &&
      !players.some(({ key }) => me.has(key.toLowerCase())),
  );
  if (me.size > 0 && unclaimed.length < REPLAY_PROPOSAL_MIN) return null;

  const known = new Set([...me, ...lowerCaseSet(input.declined)]);
  return (
    mostGames(recordedAccounts(input.recorded), known, RECORDED_PROPOSAL_MIN) ??
    mostGames(
      unclaimed.flatMap(({ players }) => players),
      known,
      REPLAY_PROPOSAL_MIN,
    )
  );
}

/** Whether the game chose the opponents, so that whoever plays there often is likely the player. */
function isMatchmakingPlaylist(id: number | null): boolean {
  return id !== null && PLAYLISTS.has(id) && !NOT_MATCHMAKING.has(id);
}

interface Account {
  key: string;
  name: string;
}

function recordedAccounts(recorded: IdentityProposalInput['recorded']): Account[] {
  return recorded.flatMap(({ playlistId, localPrimaryId, players }) => {
    if (!localPrimaryId || !isMatchmakingPlaylist(playlistId)) return [];
    const key = identityKey(localPrimaryId);
    const player = players.find(({ primaryId }) => isSameKey(identityKey(primaryId), key));
    return [{ key, name: player?.name ?? '' }];
  });
}

/** The account seen most often, the first of several, with the last name it was seen under. */
function mostGames(seen: Account[], known: Set<string>, minGames: number): IdentityProposal | null {
  const accounts = new Map<string, IdentityProposal>();
  for (const { key, name } of seen) {
    if (known.has(key.toLowerCase())) continue;
    const account = accounts.get(key.toLowerCase()) ?? { key, name, games: 0 };
    account.games++;
    account.name = name || account.name;
    accounts.set(key.toLowerCase(), account);
  }
  let best: IdentityProposal | null = null;
  for (const account of accounts.values()) {
    if (account.games >= Math.max(minGames, (best?.games ?? 0) + 1)) best = account;
  }
  return best;
}

function isSameKey(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}

function lowerCaseSet(keys: Iterable<string>): Set<string> {
  return new Set([...keys].map(key => key.toLowerCase()));
}
