// Reads single values of the Windows registry with the system's own reg.exe. It exports them to a file: what it prints
// has question marks for letters that the console lacks, as in "D:\Игры".
import { readFileSync } from 'node:fs';
import { unlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { whileInUse } from '../shared/while-in-use';
import { runSystemExe, runSystemExeNow } from './system-exe';

const REG_TIMEOUT_MS = 5000;

/** The text of a value, or nothing when it is missing or can't be read. */
export type RegQuery = (key: string, name: string) => Promise<string | undefined>;

/** `exportKey` answers what reg.exe writes of a key. */
export function makeRegQuery(exportKey = exportWithReg, timeoutMs = REG_TIMEOUT_MS): RegQuery {
  return async (key, name) => {
    const answered = new AbortController();
    try {
      const exported = await Promise.race([
        exportKey(key),
        sleep(timeoutMs, '', { ref: false, signal: answered.signal }),
      ]);
      return textIn(exported, name);
    } catch {
      return undefined;
    } finally {
      answered.abort();
    }
  };
}

export const regQuery = makeRegQuery();

const RUN_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run';
const APPROVED_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\StartupApproved\\Run';

/** What Windows starts when the player logs in. */
export interface RunKey {
  /** The command line of an entry. */
  command(name: string): string | undefined;
  /** The player has switched the entry off in Windows' own settings. */
  disabled(name: string): boolean;
}

export function registryRunKey(exportKey = exportWithRegNow): RunKey {
  const exported = (key: string) => {
    try {
      return exportKey(key);
    } catch {
      return '';
    }
  };
  return {
    command: name => textIn(exported(RUN_KEY), name),
    disabled: name => bytesIn(exported(APPROVED_KEY), name)[0] % 2 === 1,
  };
}

async function exportWithReg(key: string): Promise<string> {
  const file = exportFile();
  await runSystemExe('reg.exe', ['export', key, file, '/y'], REG_TIMEOUT_MS);
  return take(file);
}

function exportWithRegNow(key: string): string {
  const file = exportFile();
  runSystemExeNow('reg.exe', ['export', key, file, '/y'], REG_TIMEOUT_MS);
  return take(file);
}

let exportCount = 0;

function exportFile(): string {
  return join(tmpdir(), `veldane-registry-${process.pid}-${++exportCount}.reg`);
}

function take(file: string): string {
  const exported = readFileSync(file, 'utf16le');
  void whileInUse(() => unlink(file)).catch(() => {});
  return exported;
}

/** A value as it is written, such as `"D:\\Games"` or `hex(2):25,00,55,00`, which may go on in the next line. */
function writtenIn(exported: string, name: string): string {
  // What lies in the keys below this one follows it.
  const [, own = ''] = exported.split(/^\[/m);
  const start = `"${name}"=`;
  const lines = own.replace(/,\\\r?\n */g, ',').split(/\r?\n/);
  return lines.find(line => line.startsWith(start))?.slice(start.length) ?? '';
}

function textIn(exported: string, name: string): string | undefined {
  const written = writtenIn(exported, name);
  const text = written.startsWith('"')
    ? written.slice(1, -1).replace(/\\(.)/g, '$1')
    : bytesIn(exported, name).toString('utf16le').replace(/\0.*$/s, '');
  return text || undefined;
}

function bytesIn(exported: string, name: string): Buffer {
  const [, bytes = ''] = /^hex(?:\(2\))?:([\da-f,]*)$/.exec(writtenIn(exported, name)) ?? [];
  return Buffer.from(bytes.replaceAll(',', ''), 'hex');
}
