// Which path rules a platform follows. The app knows two kinds: Linux, and everything else as Windows.
import path from 'node:path';

export function isLinux(platform: NodeJS.Platform = process.platform): boolean {
  return platform === 'linux';
}

/** The path rules of a platform, so that Windows paths can be worked out (and tested) anywhere. */
export function platformPath(platform: NodeJS.Platform = process.platform): path.PlatformPath {
  return isLinux(platform) ? path.posix : path.win32;
}
