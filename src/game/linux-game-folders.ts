// Where the game keeps its files on Linux: inside a Steam Proton prefix, or a Wine prefix of another launcher.
import { posix } from 'node:path';
import { vdfLibraryPaths } from '../shared/vdf';
import { ask, realBackgroundDisk, type Search, searchInBackground } from './disk-search';

export interface LinuxTagame {
  /** A TAGame folder; one of a Steam library need not exist. */
  tagame: string;
  source: 'proton-steam' | 'wine-prefix';
}

const STEAM_ROOTS = [
  '.local/share/Steam',
  '.steam/steam',
  '.var/app/com.valvesoftware.Steam/.local/share/Steam',
];
const USER_TAGAME = 'Documents/My Games/Rocket League/TAGame';
/** The game's folder in a Steam library; 252950 is its Steam app id. */
const PROTON_TAGAME = `steamapps/compatdata/252950/pfx/drive_c/users/steamuser/${USER_TAGAME}`;
const WINE_PREFIX_PARENTS = ['Games/Heroic/Prefixes', 'Games/Heroic/Prefixes/default', 'Games'];
const PREFIX_DRIVES = ['drive_c', 'pfx/drive_c'];
const MAX_LIBRARIES_PER_STEAM = 16;
const MAX_WINE_PREFIXES = 64;

type LinuxQuestion = 'isFolder' | 'foldersAndLinks' | 'realPath' | 'head';

export function* linuxTagameFolders(home: string): Search<LinuxTagame[], LinuxQuestion> {
  if (!posix.isAbsolute(home)) return [];
  const libraries = yield* steamLibraries(home);
  if (libraries.length === 0) libraries.push(posix.join(home, STEAM_ROOTS[0]));
  return [
    ...libraries.map(library => ({ tagame: protonTagame(library), source: 'proton-steam' as const })),
    ...(yield* wineTagameFolders(home)),
  ];
}

export function linuxTagameCandidatesAt(home: string): Promise<LinuxTagame[]> {
  return searchInBackground(linuxTagameFolders(home), realBackgroundDisk);
}

/** Where Steam's own installation would put the game's folder. */
export function defaultLinuxTagame(home: string): string {
  return protonTagame(posix.join(home, STEAM_ROOTS[0]));
}

function protonTagame(library: string): string {
  return posix.join(library, PROTON_TAGAME);
}

/** The Steam library that holds a Proton TAGame folder. */
export function steamLibraryOfProtonTagame(tagame: string): string | undefined {
  const path = posix.normalize(tagame);
  return path.endsWith(`/${PROTON_TAGAME}`) ? path.slice(0, -PROTON_TAGAME.length - 1) || '/' : undefined;
}

function* steamLibraries(home: string): Search<string[], LinuxQuestion> {
  const libraries = new Set<string>();
  const add = function* (path: string): Search<void, LinuxQuestion> {
    const real = yield* ask('realPath', path);
    if (real) libraries.add(real);
  };
  for (const root of STEAM_ROOTS) yield* add(posix.join(home, root));
  for (const root of [...libraries]) {
    const list = yield* ask('head', posix.join(root, 'steamapps/libraryfolders.vdf'));
    const paths = vdfLibraryPaths(list ?? '', posix.isAbsolute, MAX_LIBRARIES_PER_STEAM);
    for (const path of paths) yield* add(path);
  }
  return [...libraries];
}

function* wineTagameFolders(home: string): Search<LinuxTagame[], LinuxQuestion> {
  const found: LinuxTagame[] = [];
  for (const prefix of yield* winePrefixes(home)) {
    for (const drive of PREFIX_DRIVES) {
      for (const user of yield* foldersIn(posix.join(prefix, drive, 'users'))) {
        const tagame = posix.join(user, USER_TAGAME);
        if (yield* ask('isFolder', tagame)) found.push({ tagame, source: 'wine-prefix' });
      }
    }
  }
  return found;
}

function* winePrefixes(home: string): Search<string[], LinuxQuestion> {
  const prefixes: string[] = [];
  for (const parent of WINE_PREFIX_PARENTS) prefixes.push(...(yield* foldersIn(posix.join(home, parent))));
  prefixes.push(posix.join(home, '.wine'));
  return prefixes.slice(0, MAX_WINE_PREFIXES);
}

function* foldersIn(path: string): Search<string[], LinuxQuestion> {
  const names = (yield* ask('foldersAndLinks', path)) ?? [];
  return [...names].sort().map(name => posix.join(path, name));
}
