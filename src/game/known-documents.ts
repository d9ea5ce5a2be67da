// Where Windows says the player's Documents folder is. Players move it, and the game follows.
import { win32 } from 'node:path';
import { isLinux } from '../shared/platform';
import { type RegQuery, regQuery } from './windows-registry';

export interface KnownDocumentsFolder {
  dir: string;
  from: 'User Shell Folders' | 'Shell Folders' | 'USERPROFILE';
}

const EXPLORER = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer';

export async function resolveKnownDocuments(
  env: NodeJS.ProcessEnv,
  query: RegQuery = regQuery,
  platform: NodeJS.Platform = process.platform,
): Promise<KnownDocumentsFolder | null> {
  if (isLinux(platform)) return null;
  for (const from of ['User Shell Folders', 'Shell Folders'] as const) {
    const dir = expandEnvStrings((await query(`${EXPLORER}\\${from}`, 'Personal')) ?? '', env);
    if (!dir.includes('%') && win32.isAbsolute(dir)) return { dir, from };
  }
  return env.USERPROFILE ? { dir: win32.join(env.USERPROFILE, 'Documents'), from: 'USERPROFILE' } : null;
}

/** Fills in "%USERPROFILE%" and its like; a name that the environment lacks stays as it is. */
function expandEnvStrings(text: string, env: NodeJS.ProcessEnv): string {
  const values = new Map(Object.entries(env).map(([name, value]) => [name.toLowerCase(), value]));
  return text.replace(/%([^%]+)%/g, (written, name: string) => values.get(name.toLowerCase()) ?? written);
}
