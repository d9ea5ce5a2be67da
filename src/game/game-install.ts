// A copy of the game on this computer: where its parts lie, and how two copies are told apart.
import { platformPath } from '../shared/platform';
import { sha256 } from '../shared/sha256';

/** The shop that a copy of the game comes from. */
export type Platform = 'epic' | 'steam';

export interface GameInstall {
  platform: Platform;
  root: string;
  /** Where the game keeps its packages, arenas among them. */
  cookedDir: string;
  exe: string;
  source: 'epic-manifest' | 'launch-log' | 'steam-registry' | 'steam-library' | 'default-path' | 'chosen';
  /** Steam's build number, or what Epic calls the version. */
  gameVersion?: string;
  /** Where Steam puts the maps that the player subscribes to. */
  workshopDir?: string;
}

export const EXE = ['Binaries', 'Win64', 'RocketLeague.exe'];
export const COOKED = ['TAGame', 'CookedPCConsole'];

/** "C:\" and "C:/", but no path without a drive, nor one on another computer. */
export const DRIVE_PATH = /^[a-z]:[\\/]/i;

export function gameInstall(
  { root, ...known }: Pick<GameInstall, 'platform' | 'root' | 'source' | 'gameVersion' | 'workshopDir'>,
  platform?: NodeJS.Platform,
): GameInstall {
  const { join } = platformPath(platform);
  return { ...known, root, cookedDir: join(root, ...COOKED), exe: join(root, ...EXE) };
}

/** Only paths with a drive letter take no notice of letter case. */
function comparable(root: string): string {
  return DRIVE_PATH.test(root) ? root.toLowerCase() : root;
}

export function sameRoot(a: string, b: string): boolean {
  return comparable(a) === comparable(b);
}

/** Short enough for a file name, and tells nothing of the path. */
export function installId(root: string): string {
  return sha256(comparable(root)).slice(0, 12);
}
