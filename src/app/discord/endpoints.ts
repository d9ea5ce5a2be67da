// Where a running Discord listens for other apps.
import { posix } from 'node:path';
import { isLinux } from '../../shared/platform';

const NAMES = Array.from({ length: 10 }, (_, index) => `discord-ipc-${index}`);
/** Flatpak, snap and Flatpak's test version each keep their sockets in a folder of their own. */
const LINUX_FOLDERS = ['', 'app/com.discordapp.Discord', 'snap.discord', 'app/com.discordapp.DiscordCanary'];

/** In the order in which to try them. */
export function discordEndpoints(env: NodeJS.ProcessEnv, platform = process.platform): string[] {
  if (!isLinux(platform)) return NAMES.map(name => `\\\\?\\pipe\\${name}`);
  const base = env.XDG_RUNTIME_DIR || env.TMPDIR || env.TMP || env.TEMP || '/tmp';
  return NAMES.flatMap(name => LINUX_FOLDERS.map(folder => posix.join(base, folder, name)));
}
