// All mechanics, in the order of their cards.
import { aerialHit } from './aerials';
import { airDribble } from './air-dribbles';
import { boostManagement } from './boost-management';
import { clear } from './clears';
import type { FailureMode } from './failures';
import { fiftyChallenge } from './fifty-challenges';
import { flipReset } from './flip-resets';
import { frontFlick } from './front-flicks';
import { groundDribble } from './ground-dribbles';
import type { AttemptedMechanic, Details, MeasuredMechanic } from './mechanic';
import { powerShot } from './power-shots';
import { save } from './saves';
import { shadowDefence } from './shadow-defence';
import { shot } from './shots';
import { speedFlip } from './speed-flip-kickoffs';
import { speedManagement } from './speed-management';
import { wavedash } from './wavedashes';

const MECHANICS = [
  powerShot,
  shot,
  save,
  clear,
  fiftyChallenge,
  shadowDefence,
  aerialHit,
  airDribble,
  flipReset,
  speedFlip,
  boostManagement,
  speedManagement,
  wavedash,
  groundDribble,
  frontFlick,
] as const;

export type MechanicId = (typeof MECHANICS)[number]['id'];
export type MechanicDef = AttemptedMechanic<MechanicId> | MeasuredMechanic<MechanicId>;

export const MECHANIC_DEFS: readonly MechanicDef[] = MECHANICS;

export const MECHANIC_IDS: readonly MechanicId[] = MECHANIC_DEFS.map(({ id }) => id);

const BY_ID = new Map<string, MechanicDef>(MECHANIC_DEFS.map(def => [def.id, def]));

export function mechanicDef(id: string): MechanicDef | undefined {
  return BY_ID.get(id);
}

/** In which ways attempts at the mechanic can fail. */
export function failureModesOf(id: MechanicId): readonly FailureMode[] {
  const def = mechanicDef(id);
  return def?.kind === 'attempts' ? def.failureModes : [];
}

/** Null for an attempt that worked, or whose end the replay doesn't show. */
export function failureModeOf(event: {
  id: MechanicId;
  success: boolean | null;
  details: Details;
}): FailureMode | null {
  const def = mechanicDef(event.id);
  return event.success === false && def?.kind === 'attempts' ? def.fault(event.details) : null;
}
