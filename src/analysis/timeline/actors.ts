// What a replay's stream is made of: actors, and the participants of the match that they belong to.
import type { CameraSettings } from '../parser/parsed-replay';
import type { Motion } from './motion';
import type { Body, CounterKind, PlayerCounters, Team, TimelinePlayer } from './timeline';

export type ComponentKind = 'boost' | 'jump' | 'doubleJump' | 'dodge' | 'flipCar';

/** A `pri` is a player's entry in the scoreboard; it outlives the player's cars. */
export type ActorKind = 'ball' | 'car' | 'pri' | 'camera' | 'team0' | 'team1' | ComponentKind | 'other';

/** The archetype of each component; a replay whose `objects` lack it cannot show that input. */
export const COMPONENT_ARCHETYPES: Record<ComponentKind, string> = {
  boost: 'Archetypes.CarComponents.CarComponent_Boost',
  jump: 'Archetypes.CarComponents.CarComponent_Jump',
  doubleJump: 'Archetypes.CarComponents.CarComponent_DoubleJump',
  dodge: 'Archetypes.CarComponents.CarComponent_Dodge',
  flipCar: 'Archetypes.CarComponents.CarComponent_FlipCar',
};

const KINDS = new Map<string, ActorKind>([
  ['Archetypes.GameEvent.GameEvent_Season:CarArchetype', 'car'],
  ['TAGame.Default__PRI_TA', 'pri'],
  ['TAGame.Default__CameraSettingsActor_TA', 'camera'],
  ['Archetypes.Teams.Team0', 'team0'],
  ['Archetypes.Teams.Team1', 'team1'],
  ...Object.entries(COMPONENT_ARCHETYPES).map(([kind, object]) => [object, kind as ComponentKind] as const),
]);

export function isComponent(kind: ActorKind): kind is ComponentKind {
  return kind in COMPONENT_ARCHETYPES;
}

export function actorKind(object: string): ActorKind {
  const isBall = object.includes('Ball_TA') && !object.includes('Default__');
  if (isBall || object.startsWith('Archetypes.Ball.')) return 'ball';
  if (object.startsWith('Archetypes.Car.')) return 'car';
  return KINDS.get(object) ?? 'other';
}

/** "Haunted" for a car of that mode's own: the analysis reads no other mode's cars than the standard ones. */
export function unsupportedCarMode(object: string): string | undefined {
  if (actorKind(object) === 'car') return undefined;
  return /GameEvent_(\w+):CarArchetype$/.exec(object)?.[1];
}

/** The per-frame arrays of one player's cars. */
export type CarTrack = Pick<
  TimelinePlayer,
  keyof Body | 'boost' | 'boosting' | 'powerslide' | 'yaw' | 'pitch' | 'roll' | 'ballcam' | 'playback'
>;

/** Somebody in the scoreboard, spectators included. */
export interface Participant {
  key: string;
  name: string;
  team: Team | undefined;
  isBot: boolean;
  /** The scoreboard entries: a new one after each reconnection. */
  pris: Actor[];
  camera: CameraSettings | null;
  track: CarTrack;
  hasDriven: boolean;
  /** The final scoreboard, as far as the replay tells it. */
  counters: Partial<PlayerCounters>;
  /** The highest scoreboard values so far. */
  counted: Record<CounterKind, number>;
  /** Flip resets that the last car had counted when it ended. */
  lastCarResets: number | undefined;
}

/** How a car stands at the end of a frame. */
export interface CarSample {
  motion: Motion;
  handbrake: boolean;
  paintTeam: Team | undefined;
  /** 0-255 */
  boostAmount: number | undefined;
  boosting: boolean;
  jump: boolean;
  doubleJump: boolean;
  dodge: boolean;
}

/** A step of a car's flip-reset counter. */
export interface ResetTick {
  frame: number;
  from: number;
  to: number;
  /** The first value of a car that spawned without one. */
  late: boolean;
}

/** One shape for all kinds, which reads faster; each kind fills the fields that it has values for. */
export class Actor {
  /** False once the stream has deleted it. */
  exists = true;

  /** On a car and a camera: the scoreboard entry of its player. */
  pri: number | undefined;

  // Game
  /** That of the match before, which the server can still have: what it tells isn't of this one. */
  isFormerGame = false;

  // Ball and car
  motion: Motion | undefined;

  // Car
  handbrake = false;
  paintTeam: Team | undefined;
  /** The component of each kind that last linked to this car. */
  readonly components: Partial<Record<ComponentKind, Actor>> = {};
  /** Whoever drove it last. */
  driver: Participant | undefined;
  demolished = false;
  resetCount: number | undefined;
  /** What the car did before its driver was known. */
  readonly unclaimedSamples: { frame: number; sample: CarSample }[] = [];
  readonly unclaimedResets: ResetTick[] = [];

  // Component
  active = false;
  /** 0-255 */
  boostAmount: number | undefined;

  // Camera
  /** Off until told: the game leaves out what a camera has from the start. */
  ballCamera = false;
  camera: CameraSettings | undefined;

  // Pri
  playerName: string | undefined;
  remoteId: Record<string, unknown> | undefined;
  /** The actor of the player's team. */
  team: number | undefined;
  isBot = false;
  readonly counters: Partial<PlayerCounters> = {};
  steeringSensitivity: number | undefined;
  carBodies: [blue: number, orange: number] | undefined;
  participant: Participant | undefined;

  constructor(
    readonly id: number,
    /** Actors are looked at in the order in which their ids came into use. */
    readonly rank: number,
    readonly kind: ActorKind,
    readonly object: string,
    readonly name: string,
    readonly spawnFrame: number,
  ) {}
}

/** By id. */
export type ActorTable = (Actor | undefined)[];
