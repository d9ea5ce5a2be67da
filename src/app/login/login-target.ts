// Whether Windows can start a program when the player logs in.
import { win32 } from 'node:path';

export interface LoginTargetChecks {
  /** Whether there is such a file. */
  exists(path: string): boolean;
  /** Without links and short names. Throws when there is no such file. */
  realPath(path: string): string;
  /** Whatever lies in these soon goes. */
  tempDirs: readonly (string | undefined)[];
}

const MAX_PATH_CHARS = 500;
const NETWORK_DRIVE =
  'this copy is on a network drive. Copy its folder to a folder on this PC, then try again.';

export function isLoginExe(path: string): boolean {
  const isPlain = /^[a-z]:\\.*\.exe$/i.test(path) && win32.normalize(path) === path;
  return isPlain && path.length <= MAX_PATH_CHARS;
}

export function isSameFile(a: string, b: string): boolean {
  return win32.normalize(a).toLowerCase() === win32.normalize(b).toLowerCase();
}

/** Why it can't, as the end of a sentence. `name` is what the program's file is called. */
export function loginTargetProblem(exe: string, name: string, checks: LoginTargetChecks): string | undefined {
  if (isOnNetwork(exe)) return NETWORK_DRIVE;
  if (win32.basename(exe).toLowerCase() !== name.toLowerCase()) {
    return `this copy's exe was renamed. Name it "${name}" again, then try again.`;
  }
  if (!isLoginExe(exe)) {
    return "Windows can't start this copy from where it is. Move its folder to a folder on this PC, then try again.";
  }
  if (!checks.exists(exe)) return "this copy's exe can't be found.";

  const withReal = (path: string) => {
    try {
      return [path, checks.realPath(path)];
    } catch {
      return [path];
    }
  };
  const places = withReal(exe);
  if (places.some(isOnNetwork)) return NETWORK_DRIVE;
  const tempDirs = checks.tempDirs.flatMap(dir => (dir ? withReal(dir) : []));
  return tempDirs.some(dir => places.some(place => isInside(place, dir)))
    ? 'this copy runs from a temporary folder. Extract the ZIP to a folder you keep, then try again.'
    : undefined;
}

function isOnNetwork(path: string): boolean {
  return path.startsWith('\\\\');
}

function isInside(path: string, folder: string): boolean {
  const parent = win32.normalize(folder).replace(/\\+$/, '').toLowerCase();
  return win32.normalize(path).toLowerCase().startsWith(`${parent}\\`);
}
