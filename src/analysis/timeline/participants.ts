// Finds the participants of a match behind their scoreboard entries and cars.
import type { Actor, Participant } from './actors';
import { emptyTrack } from './car-track';

export class Participants {
  /** In the order in which they were first seen. */
  readonly all: Participant[] = [];
  private readonly byKey = new Map<string, Participant>();
  private readonly byPri = new Map<number, Participant>();
  private readonly byCar = new Map<number, Participant>();

  constructor(
    private readonly actors: ReadonlyMap<number, Actor>,
    private readonly frameCount: number,
    private readonly playback: boolean,
  ) {}

  /** Undefined while the entry has no name yet. An entry that is gone still answers its participant. */
  ofPri(id: number): Participant | undefined {
    const pri = this.actors.get(id);
    if (pri?.participant) return pri.participant;
    if (pri?.playerName === undefined) return this.byPri.get(id);
    const participant = this.join(pri, pri.playerName);
    this.byPri.set(id, participant);
    return participant;
  }

  /** Whose car it is, or was when the car is already gone: a demolition can arrive after its victim. */
  ofCar(id: number): Participant | undefined {
    const pri = this.actors.get(id)?.pri;
    return (pri === undefined ? undefined : this.ofPri(pri)) ?? this.byCar.get(id);
  }

  drives(participant: Participant, car: number): void {
    this.byCar.set(car, participant);
  }

  /** Gives the entry's participant the team that the entry links to. */
  joinTeam(pri: Actor): void {
    const kind = pri.team === undefined ? undefined : this.actors.get(pri.team)?.kind;
    if (!pri.participant) return;
    if (kind === 'team0') pri.participant.team = 0;
    else if (kind === 'team1') pri.participant.team = 1;
  }

  private join(pri: Actor, name: string): Participant {
    const key = playerKey(pri.remoteId, name);
    let participant = this.byKey.get(key);
    if (!participant) {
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
}

/** The platform's id of the account, or the name where the replay gives none, as for bots. */
function playerKey(remoteId: Record<string, unknown> | undefined, name: string): string {
  const [platform, value] = Object.entries(remoteId ?? {})[0] ?? [];
  const id =
    platform === 'PlayStation' && typeof value === 'object' && value !== null && 'online_id' in value
      ? value.online_id
      : value;
  const known = (typeof id === 'string' || typeof id === 'number') && String(id) !== '0' && id !== '';
  return known ? `${platform}:${id}` : `name:${name}`;
}
