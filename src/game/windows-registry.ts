// Reads single values of the Windows registry with the system's own reg.exe.
import { execFile } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import { systemExe } from './system-exe';

const REG_TIMEOUT_MS = 5000;
const PRINTABLE_ASCII = /^[\x20-\x7e]+$/;

/** The text of a value, or nothing when it is missing or can't be read. */
export type RegQuery = (key: string, name: string) => Promise<string | undefined>;

/** `run` starts reg.exe with the given arguments and answers what it prints. */
export function makeRegQuery(run = runReg, timeoutMs = REG_TIMEOUT_MS): RegQuery {
  return async (key, name) => {
    const answered = new AbortController();
    try {
      const output = await Promise.race([
        run(['query', key, '/v', name], timeoutMs),
        sleep(timeoutMs, '', { ref: false, signal: answered.signal }),
      ]);
      const data = parseRegValue(output, name) ?? '';
      // reg.exe prints in the console's code page, so anything else may have been garbled on the way.
      return PRINTABLE_ASCII.test(data) ? data : undefined;
    } catch {
      return undefined;
    } finally {
      answered.abort();
    }
  };
}

export const regQuery = makeRegQuery();

async function runReg(args: string[], timeout: number): Promise<string> {
  if (process.platform !== 'win32') throw new Error('reg.exe is Windows only');
  const { stdout } = await promisify(execFile)(systemExe('reg.exe'), args, {
    windowsHide: true,
    timeout,
    encoding: 'latin1',
  });
  return stdout;
}

/** The data in a line such as "    Personal    REG_EXPAND_SZ    %USERPROFILE%\Documents". */
export function parseRegValue(output: string, name: string): string | undefined {
  for (const line of output.split(/\r?\n/)) {
    const value = /^ {2,}(.+?) {2,}(?:REG_SZ|REG_EXPAND_SZ|REG_BINARY) {2,}(.*)$/.exec(line);
    if (value?.[1] === name) return value[2].trim();
  }
  return undefined;
}
