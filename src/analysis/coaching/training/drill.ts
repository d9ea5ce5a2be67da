// A drill for one or more mechanics: a training pack, a free-play routine or a custom map.
import { isText } from '../../../shared/checks';
import type { MechanicId } from '../../mechanics/definitions';
import type { FailureMode } from '../../mechanics/failures';

export interface DrillCatalog {
  catalogVersion: number;
  schema: 1;
  /** Dates are texts such as "2026-11-22". */
  built: string;
  drills: Drill[];
  mapping: DrillMapping[];
}

/** What a drill has whatever its kind. */
interface DrillBase {
  id: string;
  title: string;
  creator: string;
  mechanics: MechanicId[];
  tags?: string[];
  failureModes?: FailureMode[];
  /** The ranks it suits. */
  rankBands: RankBand[];
  done: { text: string };
}

export interface PackDrill extends DrillBase {
  /** Made by players, or by the makers of the app. */
  kind: 'pack' | 'veldane-pack';
  /** What the player types into the game. */
  code: string;
  /** Null where the pack's page doesn't tell. */
  shots: number | null;
  /** When the pack's page was read. */
  checked: string;
  source?: string;
}

export interface FreeplayDrill extends DrillBase {
  kind: 'freeplay';
  steps: string[];
}

export interface MapDrill extends DrillBase {
  kind: 'workshop';
  workshopId: string;
  platform: 'steam';
  about?: string;
  /** The map's page on its maker's site. */
  page?: string;
}

export type Drill = PackDrill | FreeplayDrill | MapDrill;

/** Names the drills for a mechanic, the best first. */
export interface DrillMapping {
  mechanic: MechanicId;
  failureMode: FailureMode | 'any';
  rankBand: RankBand | 'any';
  drills: string[];
}

/** From the lowest up. */
export const RANK_BANDS = [
  'bronze',
  'silver',
  'gold',
  'platinum',
  'diamond',
  'champion',
  'grand-champion',
  'ssl',
] as const;
export type RankBand = (typeof RANK_BANDS)[number];

export const MAX_DRILL_ID = 64;

/** Such as "pack-fast-aerials-2bf7". */
export function isDrillId(value: unknown): value is string {
  return isText(value, MAX_DRILL_ID) && /^[a-z\d]+(-[a-z\d]+)*$/.test(value);
}

/** Stands for the player's own pack sheet where a plan names its drill. */
export const OWN_SHEET_ID = 'own-pack-sheet';
/** The `creator` of a map whose Workshop page names its maker. */
export const CREDIT_ON_WORKSHOP = 'Credited on its Workshop page';
