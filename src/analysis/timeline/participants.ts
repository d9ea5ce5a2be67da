// Finds the participants of a match behind their scoreboard entries and cars.
import { asObject } from '../../shared/json';
import type { Actor, ActorTable, Participant } from './actors';
import { emptyTrack } from './car-track';

/**
 * Of all participants together; each frame takes some 50 bytes. An hour with twenty players has two million, and
 * only a damaged replay has more than this.
 */
const MOST_FRAMES = 8_000_000;

export class Participants {
  /** In the order in which they were first seen. */
  readonly all: Participant[] = [];
  private readonly byKey = new Map<string, Participant>();
  private readonly byPri = new Map<number, Participant>();
  private readonly byCar = new Map<number, Participant>();

  constructor(
    private readonly actors: Readonly<ActorTable>,
    private readonly frameCount: number,
    private readonly playback: boolean,
  ) {}

  /** Undefined while the entry has no name yet. An entry that is gone still answers its participant. */
  ofPri(id: number): Participant | undefined {
    const pri = this.actors[id];
    if (pri?.participant) return pri.participant;
    if (pri?.playerName === undefined) return this.byPri.get(id);
    const participant = this.join(pri, pri.playerName);
    this.byPri.set(id, participant);
    return participant;
  }

  /** Whose car it is, or was when the car is already gone: a demolition can arrive after its victim. */
  ofCar(id: number): Participant | undefined {
    const pri = this.actors[id]?.pri;
    return (pri === undefined ? undefined : this.ofPri(pri)) ?? this.byCar.get(id);
  }

  drives(participant: Participant, car: number): void {
    this.byCar.set(car, participant);
  }

  /** Gives the entry's participant the team that the entry links to. */
  joinTeam(pri: Actor): void {
    const kind = pri.team === undefined ? undefined : this.actors[pri.team]?.kind;
    if (!pri.participant) return;
    if (kind === 'team0') pri.participant.team = 0;
    else if (kind === 'team1') pri.participant.team = 1;
  }

  private join(pri: Actor, name: string): Participant {
    const key = this.keyFor(pri, name);
    let participant = this.byKey.get(key);
    if (!participant) {
      if ((this.all.length + 1) * this.frameCount > MOST_FRAMES)
        throw new Error('replay has too many players');
      participant = {
        key,
        name,
        team: undefined,
        isBot: false,
        pris: [],
        camera: null,
        track: emptyTrack(this.frameCount, this.playback),
        hasDriven: false,
        counters: {},
        counted: { shot: 0, save: 0, assist: 0, goal: 0 },
        lastCarResets: undefined,
      };
      this.byKey.set(key, participant);
      this.all.push(participant);
    }
    participant.pris.push(pri);
    pri.participant = participant;
    this.joinTeam(pri);
    return participant;
  }

  /** Guests on a split screen play under the host's account; the game names them after the host, "Ann(2)". */
  private keyFor(pri: Actor, name: string): string {
    const account = accountKey(pri.remoteId);
    if (account === undefined) return nameKey(name);
    const holder = this.byKey.get(account);
    const isShared = holder?.name !== name && holder?.pris.some(({ exists }) => exists);
    if (!holder || !isShared) return account;
    if (!holder.name.startsWith(name)) return nameKey(name);
    // The guest was seen first, and gives the account back.
    this.byKey.delete(account);
    holder.key = nameKey(holder.name);
    this.byKey.set(holder.key, holder);
    return account;
  }
}

function nameKey(name: string): string {
  return `name:${name}`;
}

/** Undefined for players whose platform the replay doesn't tell, such as bots. */
function accountKey(remoteId: Record<string, unknown> = {}): string | undefined {
  const [platform, value] = Object.entries(remoteId)[0] ?? [];
  const id = platform === 'PlayStation' ? (asObject(value).online_id ?? value) : value;
  if (typeof id !== 'number' && typeof id !== 'string') return undefined;
  // In 2016 every PlayStation player could have the id 1.
  const isNobody = ['0', ''].includes(String(id)) || (platform === 'PlayStation' && String(id) === '1');
  return isNobody ? undefined : `${platform}:${id}`;
}
