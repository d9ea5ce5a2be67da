// Drills and custom maps as the Train page offers them.
import {
  CREDIT_ON_WORKSHOP,
  type Drill,
  type DrillCatalog,
  type FreeplayDrill,
  type MapDrill,
  type PackDrill,
} from '../../analysis/coaching/training/drill';
import { mapsFor } from '../../analysis/coaching/training/drill-catalog';
import { type MechanicId, mechanicDef } from '../../analysis/mechanics/definitions';
import { STEAM_COMMUNITY } from '../../shared/addresses';
import { coachingSourceUrl, mapPageUrl, workshopUrl } from '../../shared/outside-links';
import { counted, dayText } from '../../shared/wording';

export interface DrillView {
  id: string;
  title: string;
  credit: string;
  tags: string;
  done: string;
  steps: string[];
  /** Of a training pack, as are the shots. */
  code?: string;
  shots?: string;
  source?: { text: string; openLabel: string };
}

export interface TrainMapsView {
  /** Per weakness. */
  groups: { name: string; maps: MapView[] }[];
  empty?: string;
}

export interface MapView {
  id: string;
  title: string;
  credit: string;
  about?: string;
  tags: string;
  /** The buttons that open its Workshop page and its maker's page, where it has them. */
  openLabel?: string;
  pageLabel?: string;
  epicNote?: string;
  handoff: MapHandoff;
}

/** A map that the player wants to load: what to look for on the Custom maps page. */
export interface MapHandoff {
  name: string;
  credit?: string;
  workshopId?: string;
}

const PACK_STEPS = [
  'In Rocket League, open Training, then Custom Training, and choose to enter a code.',
  'Paste the code or type it in. Codes need the normal game launch, with anti-cheat on.',
];
const FREEPLAY_LEAD = 'A Free Play routine, no code needed.';
const MAPS_PER_WEAKNESS = 3;

export function drillView(drill: PackDrill | FreeplayDrill): DrillView {
  const { creator, done, id, title } = drill;
  const view = { id, title, credit: `By ${creator}`, tags: tagsOf(drill) };
  if (drill.kind === 'freeplay') {
    return { ...view, done: `Done looks like: ${done.text}.`, steps: [FREEPLAY_LEAD, ...drill.steps] };
  }
  const { checked, code, shots, source } = drill;
  const lead =
    shots === null
      ? "Done looks like (Veldane's suggestion, as the pack lists no shot count):"
      : 'Done looks like:';
  return {
    ...view,
    done: `${lead} ${done.text}.`,
    steps: PACK_STEPS,
    code,
    shots: shots === null ? 'shot count not listed' : counted(shots, 'shot'),
    ...(coachingSourceUrl(source) && { source: sourceOf(source!, checked) }),
  };
}

function sourceOf(source: string, checked: string): DrillView['source'] {
  const site = source.startsWith(STEAM_COMMUNITY) ? 'Steam' : 'Prejump';
  const day = dayText(new Date(`${checked}T00:00`).getTime());
  return { text: `Listed on ${site} as of ${day}; not tried in the game yet`, openLabel: `Open on ${site}` };
}

function tagsOf({ mechanics, tags }: Drill): string {
  return `Tagged: ${(tags ?? mechanics.map(id => mechanicDef(id)!.name)).join(', ')}`;
}

export function mapsView(
  weakest: readonly MechanicId[],
  catalog: DrillCatalog,
  isEpicOnly: boolean,
): TrainMapsView {
  const groups = weakest
    .map(id => ({
      name: mechanicDef(id)!.name,
      maps: mapsFor(catalog, id)
        .slice(0, MAPS_PER_WEAKNESS)
        .map(map => mapView(map, isEpicOnly)),
    }))
    .filter(({ maps }) => maps.length > 0);
  return {
    groups,
    ...(groups.length === 0 && { empty: 'No map in the list trains your weakest mechanics yet.' }),
  };
}

function mapView(map: MapDrill, isEpicOnly: boolean): MapView {
  const { about, creator, id, page, title, workshopId } = map;
  const hasPage = mapPageUrl(page) !== undefined;
  const isCredited = creator !== CREDIT_ON_WORKSHOP;
  const hasWorkshopPage = workshopUrl(workshopId) !== undefined;
  return {
    id,
    title,
    credit: isCredited ? `By ${creator}` : creator,
    ...(about && { about }),
    tags: tagsOf(map),
    ...(hasWorkshopPage && { openLabel: 'Open in Steam Workshop' }),
    ...(hasPage && { pageLabel: "Open the maker's page" }),
    ...(isEpicOnly && !hasPage && { epicNote: 'This map is only on the Steam Workshop, which needs Steam.' }),
    handoff: { name: title, ...(isCredited && { credit: creator }), ...(hasWorkshopPage && { workshopId }) },
  };
}
