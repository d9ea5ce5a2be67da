// Which folder holds the store that Veldane and Veldane Uploader share.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { asObject, parseJson } from '../../../shared/json';
import { defaultCoachDataDir } from '../data-folders';

export interface SharedStore {
  dir: string;
  /** Whether both apps use this folder. Without a place for data of apps, each keeps to itself. */
  shared: boolean;
  /** A folder with the files of an earlier uploader. */
  legacyHome?: string;
}

export function uploaderStore(
  { testHome, env, legacyHome }: { testHome?: string; env: NodeJS.ProcessEnv; legacyHome?: string },
  dataDirName: string,
): SharedStore {
  if (testHome) return { dir: join(testHome, 'uploader-store'), shared: true, legacyHome: testHome };
  const dir = defaultCoachDataDir(env, dataDirName);
  return dir ? { dir, shared: true, legacyHome } : { dir: legacyHome ?? process.cwd(), shared: false };
}

/** The source checkout in the player's home folder from which the first uploader ran, if there is one. */
export function findLegacyHome(home: string): string | undefined {
  const checkout = join(home, 'Quillmark');
  try {
    const { name } = asObject(parseJson(readFileSync(join(checkout, 'package.json'), 'utf8')));
    return name === 'quillmark' ? checkout : undefined;
  } catch {
    return undefined;
  }
}
