// Has the worker reckon the cars' cones, each a little before the match gets there.
import { PACKED_STATE } from '../../../../analysis/reach/car-state';
import type { CarStates } from '../../../../analysis/reach/car-states';
import { frameIndexAt } from '../../../../shared/between-frames';
import { clamp } from '../../../../shared/numbers';
import type { ConeReply, ConeRequest } from './cone-work';
import { RecentTimes } from './recent-times';

/** How far a car could get from one of its updates in the replay. */
export interface Cone extends ConeReply {
  player: number;
  t: number;
  /** Where the car was, in replay space. */
  from: Float32Array;
}

/** A cone on its way to the next one. */
export interface PassingCone {
  cone: Cone;
  next: Cone;
  /** 0 to 1 */
  part: number;
}

/** A worker that speaks of cones. */
export type ConeWorker = Pick<Worker, 'onmessage' | 'onerror' | 'postMessage' | 'terminate'>;

export interface ConeWish {
  t: number;
  /** Whose cones are shown. */
  players: readonly number[];
  /** Seconds of the match that pass in one, 0 while it stands still. */
  rate: number;
}

interface Update {
  player: number;
  t: number;
  state: Float32Array;
}

/** Seconds of the match for which a cone is still shown after the car's next update. */
const MAX_LATE = 0.25;
/** Seconds before its next update at which a car that stood still moves on, at most. */
const UPDATE_SPAN = 0.12;
/** Kept of one car. */
const MAX_CONES = 6;
/** Of one car in the worker. */
const MAX_PENDING = 2;
/** ms that a cone takes, until it is known. */
const FIRST_GUESS = 60;

export class ConeClient {
  readonly times = new RecentTimes();
  /** For good. */
  hasFailed = false;
  private readonly worker: ConeWorker | undefined;
  /** The latest at the end. */
  private readonly cones: Cone[] = [];
  /** What the worker has been asked, by id. */
  private readonly pending = new Map<number, Update>();
  private lastId = 0;

  constructor(start: () => ConeWorker) {
    try {
      this.worker = start();
    } catch {
      this.hasFailed = true;
      return;
    }
    this.worker.onmessage = ({ data }) => this.take(data);
    this.worker.onerror = event => {
      event.preventDefault();
      this.hasFailed = true;
    };
  }

  private take(reply: ConeReply): void {
    const update = this.pending.get(reply.id);
    // Cancelled, but already on its way.
    if (!update) return;
    this.pending.delete(reply.id);
    this.times.add(reply.ms);
    const { player, state, t } = update;
    this.cones.push({ ...reply, player, t, from: state.slice(0, 3) });
    const own = this.cones.filter(cone => cone.player === player);
    if (own.length > MAX_CONES) this.cones.splice(this.cones.indexOf(own[0]), 1);
  }

  /** Asks for what will be wanted soon. `carsAt` has the players' updates around a time, if they are known. */
  prepare(wish: ConeWish, carsAt: (t: number) => readonly CarStates[] | undefined): void {
    const { players, rate, t } = wish;
    // By then the worker has done what it was asked before, and one more cone for everyone.
    const cones = this.pending.size + players.length;
    const soon = t + (rate * cones * (this.times.median || FIRST_GUESS)) / 1000;
    const cars = carsAt(soon);
    const wanted = players.flatMap(player => (cars ? updatesAt(cars[player], player, soon, rate > 0) : []));
    const carsNow = carsAt(t);
    const outdated = [...this.pending].filter(([, update]) => {
      if (!players.includes(update.player)) return true;
      return rate > 0
        ? !holdsAt(wish, update.t, carsNow?.[update.player])
        : !wanted.some(other => isSame(other, update));
    });
    for (const [id] of outdated) this.pending.delete(id);
    if (outdated.length > 0) this.send({ cancel: outdated.map(([id]) => id) });
    for (const update of wanted) {
      const pending = [...this.pending.values()].filter(({ player }) => player === update.player);
      const isKnown = [...pending, ...this.cones].some(other => isSame(other, update));
      if (isKnown || pending.length >= MAX_PENDING) continue;
      this.lastId++;
      this.pending.set(this.lastId, update);
      this.send({ id: this.lastId, state: update.state.slice() });
    }
  }

  /** The latest one up to that time, unless the car has moved on since. `car` has its updates around the time. */
  coneOf(player: number, wish: ConeWish, car: CarStates | undefined): PassingCone | undefined {
    const own = this.cones.filter(cone => cone.player === player).sort((a, b) => a.t - b.t);
    const latest = own.findLast(({ t }) => t <= wish.t + 1e-6);
    if (!latest || !holdsAt(wish, latest.t, car)) return undefined;
    const next = own[own.indexOf(latest) + 1];
    if (!next) return { cone: latest, next: latest, part: 0 };
    const span = Math.min(UPDATE_SPAN, next.t - latest.t);
    return { cone: latest, next, part: clamp(1 - (next.t - wish.t) / span, 0, 1) };
  }

  private send(request: ConeRequest): void {
    this.worker?.postMessage(request);
  }

  close(): void {
    this.worker?.terminate();
  }
}

/** A car's update holds until its next one, however long that takes, and a little longer while the cone is made. */
function holdsAt({ rate, t }: ConeWish, updated: number, car: CarStates | undefined): boolean {
  if (!car) return false;
  const last = frameIndexAt(car.t, updated);
  const next = car.t[last] > updated ? last : last + 1;
  return next >= car.t.length || t - car.t[next] <= MAX_LATE * Math.max(1, rate);
}

/** The car's last update up to that time, and while the match plays the one after it. */
function updatesAt({ states, t: times }: CarStates, player: number, t: number, isPlaying: boolean): Update[] {
  const last = frameIndexAt(times, t);
  if (!(times[last] <= t)) return [];
  const updates = isPlaying && last + 1 < times.length ? [last, last + 1] : [last];
  return updates.map(update => ({
    player,
    t: times[update],
    state: states.subarray(update * PACKED_STATE, (update + 1) * PACKED_STATE),
  }));
}

function isSame(a: { player: number; t: number }, b: { player: number; t: number }): boolean {
  return a.player === b.player && a.t === b.t;
}
