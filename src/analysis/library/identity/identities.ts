// Who "me" is: the accounts that count as the player's, and the player of each match that is one of them.
import type { MatchAnalysis } from '../../match/match-analysis';
import { resultFor } from '../../match/match-meta';
import type { AnalysedGames } from '../analysed-games';
import type { CoachSettings } from '../settings/coach-settings';

export interface AccountIdentity {
  /** Platform and id, as replays name the account. */
  key: string;
  /** Every name it played under, the first met first. */
  names: string[];
  /** Matches that it recorded. */
  games: number;
  isMe: boolean;
  /** The same, by its older name. */
  primary: boolean;
}

export class Identities {
  /** What the player chose. Kept, as the settings can't be read at every moment. */
  private chosen: string[] | null | undefined;

  constructor(
    private readonly games: AnalysedGames,
    private readonly settings: CoachSettings,
  ) {}

  /** The accounts the player chose, else all that recorded a replay on this computer. */
  myIdentities(): string[] {
    return this.choice() ?? this.games.recorders();
  }

  /** False until the settings could be read: the player may have chosen other accounts than it seems. */
  areKnown(): boolean {
    return this.choice() !== undefined;
  }

  private choice(): string[] | null | undefined {
    if (this.chosen === undefined) this.chosen = this.settings.getMyIdentities();
    return this.chosen;
  }

  /** The accounts to choose from, most games first. */
  getIdentities(): AccountIdentity[] {
    const mine = new Set(this.myIdentities());
    const accounts = new Map<string, AccountIdentity>();
    for (const { meta } of this.games.all()) {
      const { recorderKey: key, recorderName: name } = meta;
      if (key === null) continue;
      const isMe = mine.has(key);
      const account = accounts.get(key) ?? { key, names: [], games: 0, isMe, primary: isMe };
      if (name !== null && !account.names.includes(name)) account.names.push(name);
      account.games++;
      accounts.set(key, account);
    }
    return [...accounts.values()].sort((a, b) => b.games - a.games);
  }

  setMyIdentities(keys: string[]): void {
    this.settings.setMyIdentities(keys);
    this.chosen = keys;
    this.labelAll();
  }

  /** Takes the player's answer to "is this you?". */
  answerIdentity(key: string, isMine: boolean): void {
    if (isMine) {
      this.setMyIdentities([...new Set([...this.myIdentities(), key])]);
      return;
    }
    const declined = this.settings.getDeclinedIdentities();
    if (declined.some(other => other.toLowerCase() === key.toLowerCase())) return;
    this.settings.setDeclinedIdentities([...declined, key]);
  }

  /** Marks "me" in every match. */
  labelAll(): void {
    const mine = new Set(this.myIdentities());
    for (const analysis of this.games.replays.values()) labelMe(analysis, mine);
    this.games.changed();
  }
}

/** "Me" is the one who recorded the match, where that is one of the player's accounts, else the first who is. */
export function labelMe({ meta, players }: MatchAnalysis, mine: ReadonlySet<string>): void {
  const recorded = meta.recorderPlayer !== null && meta.recorderKey !== null && mine.has(meta.recorderKey);
  const found = recorded ? meta.recorderPlayer! : players.findIndex(({ key }) => mine.has(key));
  const me = players[found];
  for (const player of players) player.isMe = player === me;
  meta.mePlayer = me ? found : null;
  meta.meKey = me?.key ?? null;
  meta.meTeam = me?.team ?? null;
  meta.result = resultFor(meta.meTeam, meta.winner);
}
