// Small match tracks made by hand, for tests.
import type { Team } from '../timeline/timeline';
import type { MatchTrack, TrackEvent } from './match-track';

/** At any time of the match. */
type Series<Value> = Value | ((t: number) => Value);

interface MadeCar {
  team: Team;
  name?: string;
  x?: Series<number>;
  y?: Series<number>;
  boost?: number;
  alive?: Series<boolean>;
}

/** An event without the clocks that follow from its time. */
type MadeEvent<Event = TrackEvent> = Event extends TrackEvent ? Omit<Event, 'played' | 'clock'> : never;

interface TrackSketch {
  players: MadeCar[];
  ball?: { x?: Series<number>; y?: Series<number> };
  events?: MadeEvent[];
  kickoffs?: number[];
  seconds?: number;
}

const FPS = 15;
const REGULATION_SECONDS = 300;

/** A match in live play from its first second on, with everything at rest on the centre spot unless told otherwise. */
export function madeTrack({
  players,
  ball = {},
  events = [],
  kickoffs = [0],
  seconds = 60,
}: TrackSketch): MatchTrack {
  const t = Float32Array.from({ length: seconds * FPS + 1 }, (_, sample) => sample / FPS);
  const floats = (series: Series<number> = 0) => t.map(time => at(series, time));
  const clock = Int16Array.from(t, time => clockAt(time));
  return {
    fps: FPS,
    players: players.map(({ team, name }, index) => {
      const known = name ?? `Player ${index}`;
      return { key: `name:${known}`, name: known, team };
    }),
    t,
    played: t,
    clock,
    live: new Uint8Array(t.length).fill(1),
    ball: { x: floats(ball.x), y: floats(ball.y), z: floats() },
    cars: players.map(({ x, y, boost = 50, alive = true }) => ({
      x: floats(x),
      y: floats(y),
      z: floats(),
      yaw: floats(),
      boost: floats(boost),
      alive: Uint8Array.from(t, time => (at(alive, time) ? 1 : 0)),
    })),
    events: events
      .map(event => ({ ...event, played: event.t, clock: clockAt(event.t) }) as TrackEvent)
      .sort((a, b) => a.t - b.t),
    kickoffs,
    duration: seconds,
  };
}

function at<Value>(series: Series<Value>, t: number): Value {
  return typeof series === 'function' ? (series as (t: number) => Value)(t) : series;
}

function clockAt(t: number): number {
  return Math.ceil(REGULATION_SECONDS - t);
}
