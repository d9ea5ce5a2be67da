// Windows' own programs, always started by full path: a program of the same name elsewhere never runs instead.
import { existsSync } from 'node:fs';
import { win32 } from 'node:path';

const WINDOWS_DIR = 'C:\\Windows';

/** The path of a program in the System32 folder, such as "tasklist.exe". */
export function systemExe(
  exe: string,
  env: NodeJS.ProcessEnv = process.env,
  exists: (path: string) => boolean = existsSync,
): string {
  const usual = win32.join(WINDOWS_DIR, 'System32', exe);
  if (exists(usual)) return usual;
  // Only a folder on a drive will do: anyone can set the variable to a folder on a network.
  const root = /^[a-z]:\\/i.test(env.SystemRoot ?? '') ? env.SystemRoot! : WINDOWS_DIR;
  return win32.join(root, 'System32', exe);
}
