// Tells one match from the next in what the game says, and hands each over when it has ended.
import { isTeam } from '../analysis/timeline/teams';
import type { RecordedMatch } from '../game/recorded-match';
import { asObject } from '../shared/json';
import { nameOf } from './message-stream';
import {
  addEvent,
  addGoal,
  type GameData,
  newMatch,
  type OpenMatch,
  recordOf,
  setClock,
  takeState,
} from './open-match';

/** A match as far as it was seen. */
export interface LiveMatch {
  startedAt: number;
  /** The game's own id, as it was sent. A match on this computer alone has none. */
  id?: string;
  /** It came with an id that is no id: one character all through. */
  hasPlaceholderId: boolean;
  record: RecordedMatch;
}

/** The game goes on about a match for a while after its end. */
const LATE_EVENTS_MS = 60_000;

export class MatchBuilder {
  private open: OpenMatch | undefined;
  /** The match that was open when the connection broke off, or another match began. It may come back. */
  private interrupted: OpenMatch | undefined;
  /** When matches ended, by id. */
  private readonly ended = new Map<string, number>();
  private lastEndedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly log: (line: string) => void) {}

  get inMatch(): boolean {
    return this.open !== undefined;
  }

  /** Answers the matches that this event brings to an end. */
  handle(event: string, data: GameData): LiveMatch[] {
    const sent = nameOf(data.MatchGuid);
    const hasPlaceholderId = sent !== undefined && /^(.)\1*$/i.test(sent.replaceAll('-', ''));
    const id = hasPlaceholderId ? undefined : sent;
    if (event === 'UpdateState') return this.update(id, hasPlaceholderId, data);
    if (event === 'MatchCreated' || event === 'MatchInitialized') {
      this.lastEndedAt = Number.NEGATIVE_INFINITY;
      this.forgetEnd(id);
      return this.enter(id, hasPlaceholderId);
    }

    const match = this.open;
    if (!match || (id !== undefined && id !== match.id)) return [];
    if (event === 'MatchDestroyed') return this.end(match);
    // A saved replay that the player watches sends the events of its match.
    if (!match.isPlayed) return [];
    if (event === 'MatchEnded') {
      match.isComplete = true;
      if (isTeam(data.WinnerTeamNum)) match.winner = data.WinnerTeamNum;
      this.lastEndedAt = Date.now();
      return this.end(match);
    }
    if (event === 'ClockUpdatedSeconds') setClock(match, data);
    else if (event === 'GoalScored') addGoal(match, data);
    else if (event === 'StatfeedEvent') addEvent(match, data);
    return [];
  }

  /** The connection has broken off. Answers the match as it stands; it goes on should the game come back to it. */
  interrupt(): LiveMatch[] {
    if (!this.open) return [];
    const seen = liveMatch(this.open);
    this.open.isPlayed = false;
    this.interrupted = this.open;
    this.open = undefined;
    return seen;
  }

  private end(match: OpenMatch): LiveMatch[] {
    this.open = undefined;
    if (match.id !== undefined) this.ended.set(match.id, Date.now());
    return liveMatch(match);
  }

  private enter(id: string | undefined, hasPlaceholderId: boolean): LiveMatch[] {
    if (this.open && this.open.id === id) return [];
    const before = this.isBack(id) ? this.interrupted : undefined;
    this.interrupted = undefined;
    const left = this.interrupt();
    this.open = before ?? newMatch(id, hasPlaceholderId);
    return left;
  }

  private isBack(id: string | undefined): boolean {
    return id !== undefined && this.interrupted?.id === id;
  }

  private update(id: string | undefined, hasPlaceholderId: boolean, data: GameData): LiveMatch[] {
    const { bHasWinner, bReplay } = asObject(data.Game);
    const isOver = bHasWinner === true;
    const isReplay = bReplay === true;
    let left: LiveMatch[] = [];
    if (!this.open || this.open.id !== id) {
      if (!this.isBack(id) && (isOver || isReplay || this.isLate(id))) return [];
      left = this.enter(id, hasPlaceholderId);
    }
    const match = this.open!;
    if (isReplay && !match.isPlayed) return left;
    const missedItsEnd = isOver && !match.isPlayed && match.players.length > 0;
    match.isPlayed = true;
    takeState(match, data);
    return missedItsEnd ? [...left, ...this.end(match)] : left;
  }

  /** Whether a state is only the tail of a match that has ended. */
  private isLate(id: string | undefined): boolean {
    const endedAt = id === undefined ? this.lastEndedAt : this.ended.get(id);
    if (endedAt !== undefined && Date.now() - endedAt < LATE_EVENTS_MS) return true;
    this.forgetEnd(id);
    return false;
  }

  private forgetEnd(id: string | undefined): void {
    if (id === undefined || !this.ended.delete(id)) return;
    this.log(
      'Match recording: the game sent a match ID that an earlier match already used; recording this as a new match.',
    );
  }
}

/** None for a match that wasn't played against anybody, or not since it was handed over before. */
function liveMatch(match: OpenMatch): LiveMatch[] {
  const { id, hasPlaceholderId, isPlayed, players, startedAt } = match;
  const teams = new Set(players.map(({ team }) => team));
  if (!isPlayed || teams.size < 2) return [];
  return [{ id, hasPlaceholderId, startedAt, record: recordOf(match) }];
}
