// Tells whether two sources speak of the same match when no id says so: by map, team size, end and score.
import type { LogMatch } from '../../../game/game-log-records';
import type { RecordedMatch } from '../../../game/recorded-match';
import { largerTeam, type MatchMeta } from '../../match/match-meta';
import { playlistTeamSize } from '../../match/playlists';

export interface MatchFingerprint {
  /** Null when unknown. */
  map: string | null;
  /** 0 when unknown. */
  teamSize: number;
  /** In ms. */
  endsAt: number;
  score?: readonly [number, number];
}

/** The game, its log and the replay don't agree on when a match ends: podium and loading lie between. */
const SAME_MATCH_WINDOW_MS = 180_000;

export function metaFingerprint(meta: MatchMeta, endsAt?: number | null): MatchFingerprint {
  const { map, teamSize, score, playedAt, durationSeconds } = meta;
  return { map, teamSize, score, endsAt: endsAt ?? meta.endedAt ?? playedAt + durationSeconds * 1000 };
}

/** Null for a match that the log doesn't place well enough. */
export function logFingerprint({ map, playlistId, endedAt }: LogMatch): MatchFingerprint | null {
  if (map === null || endedAt === null) return null;
  return { map, teamSize: playlistTeamSize(playlistId) ?? 0, endsAt: endedAt };
}

export function recordingFingerprint(match: RecordedMatch): MatchFingerprint {
  const { arena, score, recordedAt, playlistId, players } = match;
  // Players who left early may be missing: alone, the larger team doesn't tell the size.
  const known = playlistTeamSize(playlistId) ?? 0;
  const teamSize = known >= largerTeam(players) ? known : 0;
  return { map: arena, teamSize, endsAt: recordedAt, score };
}

/** Of a replay of which nothing is known but when it was saved. */
export function savedFingerprint(savedAt: number): MatchFingerprint {
  return { map: null, teamSize: 0, endsAt: savedAt };
}

export function sameMatch(a: MatchFingerprint, b: MatchFingerprint): boolean {
  if (a.map !== null && b.map !== null && a.map.toLowerCase() !== b.map.toLowerCase()) return false;
  if (a.teamSize !== 0 && b.teamSize !== 0 && a.teamSize !== b.teamSize) return false;
  if (Math.abs(a.endsAt - b.endsAt) > SAME_MATCH_WINDOW_MS) return false;
  return !a.score || !b.score || (a.score[0] === b.score[0] && a.score[1] === b.score[1]);
}

export interface Fingerprinted<T> {
  item: T;
  fingerprint: MatchFingerprint | null;
}

export function fingerprinted<T>(
  items: readonly T[],
  fingerprintOf: (item: T) => MatchFingerprint | null,
): Fingerprinted<T>[] {
  return items.map(item => ({ item, fingerprint: fingerprintOf(item) }));
}

/**
 * Pairs items with candidates of the same match, the closest ends first and each side once. Candidates in
 * `taken` are passed over, and those that get an item are added to it.
 */
export function claimClosest<I, C>(
  items: readonly Fingerprinted<I>[],
  candidates: readonly Fingerprinted<C>[],
  taken: Set<C>,
): Map<I, C> {
  const claims = new Map<I, C>();
  if (items.length === 0) return claims;
  const nearby = byEndTime(candidates.filter(({ item }) => !taken.has(item)));
  const pairs: { item: I; candidate: C; gap: number }[] = [];
  for (const { item, fingerprint } of items) {
    if (!fingerprint) continue;
    for (const candidate of nearby(fingerprint.endsAt)) {
      if (!sameMatch(fingerprint, candidate.fingerprint)) continue;
      const gap = Math.abs(fingerprint.endsAt - candidate.fingerprint.endsAt);
      pairs.push({ item, candidate: candidate.item, gap });
    }
  }
  for (const { item, candidate } of pairs.sort((a, b) => a.gap - b.gap)) {
    if (claims.has(item) || taken.has(candidate)) continue;
    claims.set(item, candidate);
    taken.add(candidate);
  }
  return claims;
}

/** Finds the few candidates that end about then, in their given order: there may be thousands on each side. */
function byEndTime<C>(candidates: readonly Fingerprinted<C>[]) {
  type Placed = { item: C; fingerprint: MatchFingerprint; order: number };
  const windows = new Map<number, Placed[]>();
  const windowOf = (endsAt: number) => Math.floor(endsAt / SAME_MATCH_WINDOW_MS);
  candidates.forEach(({ item, fingerprint }, order) => {
    if (!fingerprint) return;
    const window = windowOf(fingerprint.endsAt);
    const others = windows.get(window);
    if (others) others.push({ item, fingerprint, order });
    else windows.set(window, [{ item, fingerprint, order }]);
  });
  return (endsAt: number): Placed[] =>
    [-1, 0, 1]
      .flatMap(offset => windows.get(windowOf(endsAt) + offset) ?? [])
      .sort((a, b) => a.order - b.order);
}
