// The kinds of values that attributes have; values.ts says what each consists of.

/** By the names that the table of attributes uses. */
export enum Kind {
  Unknown,
  Bool,
  U8,
  I32,
  Ref,
  String,
  I64,
  Vector,
  Rotation,
  UniqueId,
  F32,
  Name,
  RigidBody,
  ServerId,
  GameMode,
  FlaggedU8,
  HistoryKey,
  Boost,
  Pickup,
  PickupCounted,
  PickupChoice,
  Impulse,
  Explosion,
  ExplosionExtended,
  Demolish,
  DemolishFx,
  DemolishExtended,
  Welded,
  AppliedDamage,
  TileDamage,
  Camera,
  Reservation,
  MatchSettings,
  ClubColors,
  TeamPaint,
  Logo,
  Stinger,
  Title,
  StatTitle,
  VoteCounts,
  Loadout,
  LoadoutPair,
  Products,
  ProductsPair,
  /** None: how many there are. */
  Count,
}

export function kindNamed(name: string): Kind {
  for (let kind = Kind.Bool; kind < Kind.Count; kind++) if (Kind[kind] === name) return kind;
  return Kind.Unknown;
}
