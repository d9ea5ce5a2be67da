// Reads single values of the Windows registry with the system's own reg.exe.
import { setTimeout as sleep } from 'node:timers/promises';
import { runSystemExe, runSystemExeNow } from './system-exe';

const REG_TIMEOUT_MS = 5000;
const PRINTABLE_ASCII = /^[\x20-\x7e]+$/;

/** The text of a value, or nothing when it is missing or can't be read. */
export type RegQuery = (key: string, name: string) => Promise<string | undefined>;

/** `run` starts reg.exe with the given arguments and answers what it prints. */
export function makeRegQuery(
  run = (args: string[], timeoutMs: number) => runSystemExe('reg.exe', args, timeoutMs),
  timeoutMs = REG_TIMEOUT_MS,
): RegQuery {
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

/** The data in a line such as "    Personal    REG_EXPAND_SZ    %USERPROFILE%\Documents". */
function parseRegValue(output: string, name: string): string | undefined {
  for (const line of output.split(/\r?\n/)) {
    const value = /^ {2,}(.+?) {2,}(?:REG_SZ|REG_EXPAND_SZ|REG_BINARY) {2,}(.*)$/.exec(line);
    if (value?.[1] === name) return value[2].trim();
  }
  return undefined;
}

const RUN_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';
const APPROVED_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\StartupApproved\\Run';

/** What Windows starts when the player logs in. */
export interface RunKey {
  /** The command line of an entry. Letters beyond ASCII may be garbled. */
  command(name: string): string | undefined;
  /** The player has switched the entry off in Windows' own settings. */
  disabled(name: string): boolean;
}

export function registryRunKey(
  run = (args: string[]) => runSystemExeNow('reg.exe', args, REG_TIMEOUT_MS),
): RunKey {
  const read = (key: string, name: string) => {
    try {
      return parseRegValue(run(['query', key, '/v', name]), name);
    } catch {
      return undefined;
    }
  };
  return {
    command: name => read(RUN_KEY, name),
    // The first of its bytes is odd then.
    disabled: name => /^[\da-f][13579bdf]/i.test(read(APPROVED_KEY, name) ?? ''),
  };
}
