// The names of the game's classes and materials that an exported map relies on.
import type { MapDesign } from '../design';

/** Stands for the package that is named after the map. */
const MAP_PACKAGE = 'the map package';

export interface UdkName {
  pkg: string;
  name: string;
  /** It has been tried in UDK. */
  verified: boolean;
  what: string;
}

export const UDK_NAMES = {
  /** Where a car starts, and where reset zones send it. */
  carSpawn: { pkg: 'TAGame', name: 'PlayerStart_TA', verified: false, what: 'the car spawn class' },
  /** The game puts the ball at the map's pylon. */
  ballSpawn: {
    pkg: 'TAGame',
    name: 'Pylon_Soccar_TA',
    verified: false,
    what: 'the ball spawn, which is the pylon',
  },
  /** Without it, cars slide off walls and ramps. */
  stickyWalls: {
    pkg: MAP_PACKAGE,
    name: 'StickyWalls',
    verified: false,
    what: 'the StickyWalls collision material',
  },
} as const satisfies Record<string, UdkName>;

/** Whether the exported logic has been tried in UDK. */
export const KISMET_VERIFIED = false;

export function unverifiedNames(): UdkName[] {
  return Object.values(UDK_NAMES).filter(({ verified }) => !verified);
}

/** UDK names a map's package after its file. */
export function mapPackageName({ name }: Pick<MapDesign, 'name'>): string {
  const plain = name.replace(/[^A-Za-z0-9 _-]/g, '').trim();
  return plain.replace(/ +/g, '_') || 'my_map';
}

export function qualifiedName({ name, pkg }: UdkName, design: Pick<MapDesign, 'name'>): string {
  return `${pkg === MAP_PACKAGE ? mapPackageName(design) : pkg}.${name}`;
}
