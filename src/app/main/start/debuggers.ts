// Keeps debuggers out. Whoever reaches one has the page's bridge, and through it files of the player.
import inspector from 'node:inspector';
import type { CommandLine } from 'electron';

const SWITCHES = ['remote-debugging-port', 'remote-debugging-pipe', 'remote-debugging-address'];

/** Must run when the main script loads: Chromium opens its port soon after, Node has already opened its own. */
export function refuseDebuggers(commandLine: Pick<CommandLine, 'removeSwitch'>): void {
  for (const name of SWITCHES) commandLine.removeSwitch(name);
  inspector.close();
  // Unheard, this signal would open it again.
  process.on('SIGUSR1', () => {});
}
