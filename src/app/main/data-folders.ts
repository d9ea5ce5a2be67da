// Where the app keeps its analyses, settings and logs.
import { dirname, join } from 'node:path';
import { DRIVE_PATH } from '../../game/game-install';
import { isLinux, platformPath } from '../../shared/platform';

export interface CoachLayout {
  /** The analyses. Match history and training plans lie beside this folder. */
  cacheDir: string;
  settingsFile: string;
  /** The app's own data folder; a run from the source tree has none. */
  dataDir?: string;
  /** An old checkout whose analyses are copied once. */
  migrateFrom?: string;
  /** A folder with the files of an earlier uploader. */
  uploaderLegacyHome?: string;
}

export interface LayoutInput {
  packaged: boolean;
  dataDirName: string;
  testHome?: string;
  /** The app's own folder; of a run from the source tree, the tree. */
  appPath: string;
  env: NodeJS.ProcessEnv;
  legacyHome?: string;
}

/**
 * The environment by which every data folder is found. Linux has one folder for the data of apps, so there
 * both of Windows' folders lead to it.
 */
export function appFolderEnv(
  env: NodeJS.ProcessEnv,
  appData: () => string,
  platform: NodeJS.Platform = process.platform,
): NodeJS.ProcessEnv {
  return isLinux(platform) ? { ...env, APPDATA: appData(), LOCALAPPDATA: appData() } : env;
}

export function defaultCoachDataDir(env: NodeJS.ProcessEnv, dataDirName: string): string | undefined {
  const appData = env.APPDATA?.trim();
  return appData ? join(appData, dataDirName) : undefined;
}

/** Where review sets are put, and the player's verdicts on them kept. */
export function reviewDir(
  env: NodeJS.ProcessEnv,
  dataDirName: string,
  testHome?: string,
): string | undefined {
  const home = testHome ?? defaultCoachDataDir(env, dataDirName);
  return home === undefined ? undefined : join(home, 'review');
}

/**
 * Where maps are kept: "custom-maps" has those that the player imports, and the game's own arenas while a map has
 * their place; "creator" has those that the player designs.
 */
export function mapsDir(
  name: 'custom-maps' | 'creator',
  env: NodeJS.ProcessEnv,
  { homeDir, testHome }: { homeDir: string; testHome?: string },
  platform: NodeJS.Platform = process.platform,
): string | undefined {
  const { isAbsolute, join } = platformPath(platform);
  if (testHome) return join(testHome, name);
  const linuxData = env.XDG_DATA_HOME && isAbsolute(env.XDG_DATA_HOME) ? env.XDG_DATA_HOME : undefined;
  const windowsData = DRIVE_PATH.test(env.LOCALAPPDATA ?? '') ? env.LOCALAPPDATA : undefined;
  const data = isLinux(platform) ? (linuxData ?? join(homeDir, '.local', 'share')) : windowsData;
  return data && join(data, 'veldane', name);
}

export function coachLayout(input: LayoutInput): CoachLayout {
  const { testHome, appPath, legacyHome } = input;
  if (!input.packaged) {
    const data = join(testHome ?? appPath, 'data');
    return { ...layoutIn(data), uploaderLegacyHome: appPath };
  }
  if (testHome) {
    const dataDir = join(testHome, 'coach-data');
    return {
      ...layoutIn(dataDir, join(testHome, 'coach-local')),
      dataDir,
      migrateFrom: testHome,
      uploaderLegacyHome: testHome,
    };
  }
  const dataDir =
    defaultCoachDataDir(input.env, input.dataDirName) ?? join(dirname(appPath), input.dataDirName);
  const local = input.env.LOCALAPPDATA?.trim();
  return {
    ...layoutIn(dataDir, local ? join(local, input.dataDirName) : dataDir),
    dataDir,
    ...(legacyHome && { migrateFrom: legacyHome, uploaderLegacyHome: legacyHome }),
  };
}

function layoutIn(dataDir: string, localDir = dataDir): CoachLayout {
  return {
    cacheDir: join(localDir, 'analysis-cache'),
    settingsFile: join(dataDir, 'analysis-settings.json'),
  };
}

/** Where the app log is written; crash dumps lie in a folder beside it. */
export function appLogDir(
  dataDirName: string,
  { env, homeDir, testHome }: { env: NodeJS.ProcessEnv; homeDir: string; testHome?: string },
): string {
  if (testHome) return join(testHome, 'logs');
  return join(env.LOCALAPPDATA || join(homeDir, 'AppData', 'Local'), dataDirName, 'logs');
}
