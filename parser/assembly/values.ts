// The kinds of values that the stream holds. Values have no lengths: each must be read to the bit.

import {
  readBelow,
  readBit,
  readBits,
  readCharacters,
  readF32,
  readI32,
  readU8,
  readU64,
  skipBits,
  skipBytes,
  skipText,
} from './bits';
import { objects } from './body';
import { fail, failed } from './failure';
import { buildVersion } from './header';
import { rewindText, textLength, write, writeBoolean, writeCharacters, writeLowerCase } from './json';
import { Kind } from './kinds';
import { writeInteger, writeNumber, writeSigned, writeUnsigned } from './numbers';
import { skipByteRotation, skipVector, writeRigidBody, writeVector } from './vectors';
import { netVersion, versionAtLeast } from './version';

/** A bit that says whether an actor or an object is meant, and its id. */
const REF_BITS = 33;

/** The build from which on the id of the server is a text. */
const TEXT_SERVER_ID_BUILD = '221120.42953.406184';

/** Reads the value and writes it as an object whose one field names the kind, where the analysis reads the kind. */
export function writeValue(kind: Kind): void {
  switch (kind) {
    case Kind.Bool:
      write('{"Boolean":');
      writeBoolean(readBit());
      break;
    case Kind.U8:
      write('{"Byte":');
      writeInteger(readU8());
      break;
    case Kind.I32:
    case Kind.Name:
      write('{"Int":');
      writeInteger(readI32());
      break;
    case Kind.I64:
      write('{"Int64":"');
      writeSigned(readU64());
      write('"');
      break;
    case Kind.F32:
      write('{"Float":');
      writeNumber(readF32());
      break;
    case Kind.String:
      write('{"String":');
      writeCharacters(readCharacters());
      break;
    case Kind.Ref:
      write('{"ActiveActor":');
      writeRef();
      break;
    case Kind.Vector:
      write('{"Location":');
      writeVector();
      break;
    case Kind.RigidBody:
      write('{"RigidBody":');
      writeRigidBody();
      break;
    case Kind.UniqueId:
      write('{"UniqueId":{"remote_id":');
      writeUniqueId();
      write('}');
      break;
    case Kind.Boost:
      skipBits(8);
      write('{"ReplicatedBoost":{"boost_amount":');
      writeInteger(readU8());
      skipBits(16);
      write('}');
      break;
    case Kind.Pickup:
      write('{"Pickup":{"instigator":');
      writeActorOrNull();
      write(',"picked_up":');
      writeBoolean(readBit());
      write('}');
      break;
    case Kind.PickupCounted: {
      write('{"PickupNew":{"instigator":');
      const hasCar = writeActorOrNull();
      write(',"picked_up":');
      const counter = readU8();
      writeInteger(hasCar ? counter : 255);
      write('}');
      break;
    }
    case Kind.Demolish:
      write('{"Demolish":');
      writeDemolition();
      break;
    case Kind.DemolishFx:
      skipBits(REF_BITS);
      write('{"DemolishFx":');
      writeDemolition();
      break;
    case Kind.DemolishExtended:
      write('{"DemolishExtended":');
      writeExtendedDemolition();
      break;
    case Kind.Camera:
      write('{"CamSettings":');
      writeCamera();
      break;
    case Kind.TeamPaint:
      write('{"TeamPaint":{"team":');
      writeInteger(readU8());
      write('}');
      skipBytes(10);
      break;
    case Kind.LoadoutPair:
      write('{"TeamLoadout":{"blue":{"body":');
      writeLoadoutBody();
      write('},"orange":{"body":');
      writeLoadoutBody();
      write('}}');
      break;
    default: {
      const start = textLength();
      skipValue(kind);
      rewindText(start);
      write('{');
    }
  }
  write('}');
}

/** The kinds that the analysis doesn't read. */
function skipValue(kind: Kind): void {
  switch (kind) {
    case Kind.Rotation:
      skipByteRotation();
      break;
    case Kind.ServerId:
      if (buildVersion >= TEXT_SERVER_ID_BUILD) skipText();
      else skipBytes(8);
      break;
    case Kind.GameMode:
      skipEnumeration();
      break;
    case Kind.FlaggedU8:
      skipBits(1 + 8);
      break;
    case Kind.HistoryKey:
      skipBits(6 + 8);
      break;
    case Kind.PickupChoice:
      skipBits(3 * REF_BITS + 1);
      break;
    case Kind.Impulse:
      skipBytes(8);
      break;
    case Kind.Explosion:
      skipBits(REF_BITS);
      skipVector();
      break;
    case Kind.ExplosionExtended:
      skipBits(REF_BITS);
      skipVector();
      skipBits(REF_BITS);
      break;
    case Kind.Welded:
      skipBits(REF_BITS);
      skipVector();
      skipBytes(4);
      skipByteRotation();
      break;
    case Kind.AppliedDamage:
      skipBytes(1);
      skipVector();
      skipBytes(8);
      break;
    case Kind.TileDamage:
      skipBits(8 + REF_BITS);
      skipVector();
      skipBits(2);
      break;
    case Kind.Reservation:
      skipBits(3);
      writeUniqueId();
      skipText();
      skipEnumeration();
      break;
    case Kind.MatchSettings:
      skipText();
      skipBytes(8);
      skipText();
      skipText();
      skipBits(1);
      break;
    case Kind.ClubColors:
      skipBits(1 + 8 + 1 + 8);
      break;
    case Kind.Logo:
      skipBits(32 + 1);
      break;
    case Kind.Stinger:
      skipBits(REF_BITS + 8);
      break;
    case Kind.Title:
      skipBits(2 * REF_BITS + 3 * 32 + 1);
      break;
    case Kind.StatTitle:
      skipBits(1);
      skipText();
      skipBits(REF_BITS + 32);
      break;
    case Kind.VoteCounts:
      skipBytes(12);
      break;
    case Kind.Loadout:
      writeLoadoutBody();
      break;
    case Kind.Products:
      skipProducts();
      break;
    case Kind.ProductsPair:
      skipProducts();
      skipProducts();
      skipBits(2);
      break;
    default:
      fail('a value of unknown layout');
  }
}

function skipEnumeration(): void {
  skipBits(versionAtLeast(868, 12) ? 8 : 2);
}

function writeRef(): void {
  write('{"active":');
  writeBoolean(readBit());
  write(',"actor":');
  writeInteger(readI32());
  write('}');
}

/** Writes the id of the actor that a ref names, or null; answers whether there is one. */
function writeActorOrNull(): bool {
  const isActor = readBit();
  const id = readI32();
  if (isActor) writeInteger(id);
  else write('null');
  return isActor;
}

function writeUniqueId(): void {
  const platform = readU8();
  if (platform === 0) {
    write('null');
    return;
  }
  if (platform === 1) writeNumericId('{"Steam":"');
  else if (platform === 2) {
    skipBytes(netVersion() < 1 ? 24 : 32);
    writeNumericId('{"PlayStation":"');
  } else if (platform === 4) writeNumericId('{"Xbox":"');
  else if (platform === 5) writeNumericId('{"QQ":"');
  else if (platform === 6) {
    writeNumericId('{"Switch":"');
    skipBytes(24);
  } else if (platform === 7) {
    writeNumericId('{"PsyNet":"');
    if (netVersion() < 10) skipBytes(24);
  } else if (platform === 11) {
    write('{"Epic":');
    writeLowerCase(readCharacters());
    write('}');
  } else fail('an unknown platform');
  // Which player on that machine it is.
  skipBytes(1);
}

function writeNumericId(platform: string): void {
  write(platform);
  writeUnsigned(readU64());
  write('"}');
}

function writeDemolition(): void {
  write('{"attacker_flag":');
  writeBoolean(readBit());
  write(',"attacker":');
  writeInteger(readI32());
  write(',"victim_flag":');
  writeBoolean(readBit());
  write(',"victim":');
  writeInteger(readI32());
  write('}');
  skipVector();
  skipVector();
}

function writeExtendedDemolition(): void {
  write('{"attacker_pri":');
  writeRef();
  // The effect, and whether the car demolished itself.
  skipBits(REF_BITS + 1);
  write(',"goal_explosion_owner":');
  writeRef();
  write(',"attacker":');
  writeRef();
  write(',"victim":');
  writeRef();
  write(',"attacker_velocity":');
  writeVector();
  write(',"victim_velocity":');
  writeVector();
  write('}');
}

function writeCamera(): void {
  write('{"fov":');
  writeNumber(readF32());
  write(',"height":');
  writeNumber(readF32());
  write(',"angle":');
  writeNumber(readF32());
  write(',"distance":');
  writeNumber(readF32());
  write(',"stiffness":');
  writeNumber(readF32());
  write(',"swivel":');
  writeNumber(readF32());
  write(',"transition":');
  if (versionAtLeast(868, 20)) writeNumber(readF32());
  else write('null');
  write('}');
}

/** Writes the first of a car's items, its body. */
function writeLoadoutBody(): void {
  const version = readU8();
  writeUnsigned(readBits(32));
  let others = 6;
  if (version >= 11) others += 1;
  if (version >= 16) others += 3;
  if (version >= 17) others += 1;
  if (version >= 19) others += 1;
  if (version >= 22) others += 3;
  skipBytes(4 * others);
}

function skipProducts(): void {
  const slots = readU8();
  for (let slot = 0; slot < slots && !failed(); slot++) {
    const properties = readU8();
    for (let i = 0; i < properties && !failed(); i++) skipProductProperty();
  }
}

function skipProductProperty(): void {
  skipBits(1);
  const objectId = readI32();
  if (<u32>objectId >= <u32>objects.length) return;
  const name = objects[objectId];
  if (name === 'TAGame.ProductAttribute_UserColor_TA') {
    if (versionAtLeast(868, 23, 8)) skipBits(32);
    else if (readBit()) skipBits(31);
  } else if (
    name === 'TAGame.ProductAttribute_Painted_TA' ||
    name === 'TAGame.ProductAttribute_TeamEdition_TA'
  ) {
    if (versionAtLeast(868, 18)) skipBits(31);
    else readBelow(14);
  } else if (name === 'TAGame.ProductAttribute_SpecialEdition_TA') {
    skipBits(31);
  } else if (name === 'TAGame.ProductAttribute_TitleID_TA') {
    skipText();
  }
}
