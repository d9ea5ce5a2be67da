// What the parser module reads out of a replay file: the header, the name tables and every network frame.

export interface Vector {
  x: number;
  y: number;
  z: number;
}

export interface Quaternion extends Vector {
  w: number;
}

/** A link to another actor; it counts only when `active`. */
export interface ActorLink {
  active: boolean;
  actor: number;
}

export interface RigidBodyState {
  location: Vector;
  rotation: Quaternion;
  /** Null or absent while the body is asleep. */
  linear_velocity?: Vector | null;
  angular_velocity?: Vector | null;
}

export interface CameraSettings {
  fov: number;
  height: number;
  angle: number;
  distance: number;
  stiffness: number;
  swivel: number;
  transition: number | null;
}

interface Demolition {
  attacker_flag: boolean;
  attacker: number;
  victim_flag: boolean;
  victim: number;
}

export interface ExtendedDemolition {
  attacker: ActorLink;
  attacker_pri: ActorLink;
  victim: ActorLink;
  goal_explosion_owner: ActorLink;
  attacker_velocity?: Vector | null;
  victim_velocity?: Vector | null;
}

/** An attribute's value: one field, whose name gives the kind, as in `{ "Byte": 33 }`. */
export interface AttributeValue {
  Int?: number;
  Byte?: number;
  Boolean?: boolean;
  Float?: number;
  String?: string;
  Int64?: number | string;
  ActiveActor?: ActorLink;
  RigidBody?: RigidBodyState;
  /** `remote_id` has one field, named after the platform: `{ "Steam": "7656..." }`. */
  UniqueId?: { remote_id: Record<string, unknown> | null };
  CamSettings?: CameraSettings;
  TeamPaint?: { team: number };
  ReplicatedBoost?: { boost_amount: number };
  Pickup?: { instigator: number | null; picked_up: boolean };
  PickupNew?: { instigator: number | null; picked_up: number };
  Demolish?: Demolition;
  DemolishFx?: Demolition;
  DemolishExtended?: ExtendedDemolition;
  TeamLoadout?: { blue: { body: number }; orange: { body: number } };
  Location?: Vector;
}

export interface NewActor {
  actor_id: number;
  name_id?: number | null;
  object_id: number;
}

export interface ActorUpdate {
  actor_id: number;
  /** Index into `objects`: the attribute's name. */
  object_id: number;
  attribute: AttributeValue;
}

export interface NetworkFrame {
  time: number;
  delta?: number;
  new_actors: NewActor[];
  deleted_actors: number[];
  updated_actors: ActorUpdate[];
}

/** All frames in their order: a plain array, or frames that are read out of the replay's text as they are asked for. */
export interface NetworkFrames extends Iterable<NetworkFrame> {
  readonly length: number;
}

export interface ParsedReplay {
  /** Header properties as the file gives them; readers check each value's type. */
  properties: Record<string, unknown>;
  objects: string[];
  names: string[];
  /** Absent after a header-only parse and in replays without a recording. */
  network_frames?: { frames: NetworkFrames } | null;
}
