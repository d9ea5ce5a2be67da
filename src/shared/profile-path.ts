// Shows paths without the player's home folder, whose name is often their own.
import { escapeRegExp } from './escape-regexp';
import { isLinux } from './platform';

/** "C:\Users\ann\Documents" as "%USERPROFILE%\Documents", "/home/ann/Games" as "~/Games". */
export function displayPath(path: string, userProfile: string, platform?: NodeJS.Platform): string {
  const profile = withoutEnd(userProfile, platform);
  const start = path.slice(0, profile.length);
  const inProfile = isLinux(platform) ? start === profile : start.toLowerCase() === profile.toLowerCase();
  const rest = path.slice(profile.length);
  const endsThere = rest === '' || (isLinux(platform) ? /^\// : /^[\\/]/).test(rest);
  return profile !== '' && inProfile && endsThere ? shortName(platform) + rest : path;
}

/** The same for a path anywhere in a text: "C:\Users\ann" goes, "C:\Users\anna" stays. */
export function redactProfile(text: string, userProfile: string, platform?: NodeJS.Platform): string {
  const profile = withoutEnd(userProfile, platform);
  if (profile === '') return text;
  const anywhere = new RegExp(
    `${escapeRegExp(profile)}(?![\\p{L}\\p{N}_])`,
    isLinux(platform) ? 'gu' : 'giu',
  );
  return text.replace(anywhere, () => shortName(platform));
}

function shortName(platform?: NodeJS.Platform): string {
  return isLinux(platform) ? '~' : '%USERPROFILE%';
}

function withoutEnd(userProfile: string, platform?: NodeJS.Platform): string {
  return userProfile.replace(isLinux(platform) ? /\/+$/ : /[\\/]+$/, '');
}
