// On Linux a page could run without its sandbox and nobody would notice; the app then refuses to start.
import { readFile } from 'node:fs/promises';
import { LINKS } from '../../../shared/addresses';
import { settlesWithin } from '../../../shared/settles-within';

export const SANDBOX_MESSAGE = `Veldane needs the Linux sandbox, and this system blocks it for AppImages. On Ubuntu, install the .deb from ${LINKS.download.replace('https://', '')} instead.`;

const SANDBOX_WEAKENING_SWITCHES = [
  'no-sandbox',
  'disable-setuid-sandbox',
  'disable-namespace-sandbox',
  'disable-seccomp-filter-sandbox',
  'no-zygote-sandbox',
  'no-zygote',
  'single-process',
  'disable-gpu-sandbox',
  'in-process-gpu',
  'allow-sandbox-debugging',
  'renderer-cmd-prefix',
  'utility-cmd-prefix',
  'gpu-launcher',
  'browser-subprocess-path',
  'zygote-cmd-prefix',
  'gpu-sandbox-allow-sysv-shm',
  'disable-site-isolation-trials',
  'disable-kill-after-bad-ipc',
];
/** Whatever else a later Chromium may call it. */
const ANY_SANDBOX_SWITCH = /^(?:no|disable)-[a-z0-9-]*sandbox[a-z0-9-]*$/;
const SWITCH = /^--?([a-z0-9][a-z0-9-]*)(?:=.*)?$/is;

/** The switches of this launch that weaken the sandbox; `hasSwitch` asks the shell's own command line. */
export function sandboxWeakeningSwitches(
  argv: readonly string[],
  hasSwitch: (name: string) => boolean = () => false,
): string[] {
  const given = argv.flatMap(argument => SWITCH.exec(argument)?.[1].toLowerCase() ?? []);
  return [
    ...new Set([
      ...given.filter(name => SANDBOX_WEAKENING_SWITCHES.includes(name) || ANY_SANDBOX_SWITCH.test(name)),
      ...SANDBOX_WEAKENING_SWITCHES.filter(hasSwitch),
    ]),
  ];
}

export type SandboxProblem = 'unreadable' | 'seccomp' | 'namespaces';

/** Seccomp's filter mode, in which a process can make only the system calls it was left. */
const FILTER_MODE = '2';

/**
 * Whether a page's process really is sandboxed: under a seccomp filter, and in a process namespace below ours.
 */
export async function rendererSandboxProblem(
  pid: number,
  procRoot = '/proc',
): Promise<SandboxProblem | undefined> {
  if (!Number.isSafeInteger(pid) || pid < 1) return 'unreadable';
  let page: string;
  let main: string;
  try {
    page = await readFile(`${procRoot}/${pid}/status`, 'latin1');
    main = await readFile(`${procRoot}/self/status`, 'latin1');
  } catch {
    return 'unreadable';
  }
  if (/^Seccomp:\s*(\d+)\s*$/m.exec(page)?.[1] !== FILTER_MODE) return 'seccomp';
  return namespaceDepth(main) > 0 && namespaceDepth(page) > namespaceDepth(main) ? undefined : 'namespaces';
}

/** A process has one id in each namespace it is nested in: "NSpid: 4711 12" lies two deep. */
function namespaceDepth(status: string): number {
  return /^NSpid:(.*)$/m.exec(status)?.[1].match(/\S+/g)?.length ?? 0;
}

/** A hidden sandboxed window, opened to look at its process. */
export interface ProbeWindow {
  load(): Promise<void>;
  pid(): number;
  destroy(): unknown;
}

const PROBE_TIMEOUT_MS = 10_000;

/** Never throws: a probe that fails counts as a sandbox that fails. */
export async function probeRendererSandbox(
  open: () => ProbeWindow,
  {
    check = rendererSandboxProblem,
    timeoutMs = PROBE_TIMEOUT_MS,
  }: { check?: typeof rendererSandboxProblem; timeoutMs?: number } = {},
): Promise<SandboxProblem | undefined> {
  let window: ProbeWindow | undefined;
  try {
    window = open();
    const hasLoaded = await settlesWithin(timeoutMs, window.load());
    return hasLoaded ? await check(window.pid()) : 'unreadable';
  } catch {
    return 'unreadable';
  } finally {
    window?.destroy();
  }
}
