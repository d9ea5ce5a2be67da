// Shows paths without the player's home folder, whose name is often their own.
import { escapeRegExp } from './escape-regexp';
import { isLinux } from './platform';

/** "C:\Users\ann\Documents" as "%USERPROFILE%\Documents", "/home/ann/Games" as "~/Games". */
export function displayPath(path: string, userProfile: string, platform?: NodeJS.Platform): string {
  const folderEnd = isLinux(platform) ? '(?=/|$)' : '(?=[\\\\/]|$)';
  return hideProfile(path, userProfile, platform, profile => `^${profile}${folderEnd}`);
}

/** The same for a path anywhere in a text: "C:\Users\ann" goes, "C:\Users\anna" stays. */
export function redactProfile(text: string, userProfile: string, platform?: NodeJS.Platform): string {
  return hideProfile(text, userProfile, platform, profile => `${profile}(?![\\p{L}\\p{N}_])`);
}

function hideProfile(
  text: string,
  userProfile: string,
  platform: NodeJS.Platform | undefined,
  patternFor: (profile: string) => string,
): string {
  const profile = userProfile.replace(isLinux(platform) ? /\/+$/ : /[\\/]+$/, '');
  if (profile === '') return text;
  const pattern = new RegExp(patternFor(escapeRegExp(profile)), isLinux(platform) ? 'gu' : 'giu');
  return text.replace(pattern, () => (isLinux(platform) ? '~' : '%USERPROFILE%'));
}
