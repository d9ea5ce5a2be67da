// How the app names itself in its title and on the App & data page.
import type { BuildValues } from './build-values';

type Build = Pick<BuildValues, 'version' | 'label' | 'date'>;

export function windowTitle(appName: string, build: Build): string {
  return build.label ? `${appName} (${build.label})` : appName;
}

/** Such as "Veldane 1.2.0-beta.9 · beta-9 · built 2026-11-22 · engine 17.6". */
export function aboutLine(appName: string, build: Build, engine?: string): string {
  const parts = [
    `${appName} ${build.version}`,
    build.label,
    `built ${build.date}`,
    engine && `engine ${engine}`,
  ];
  return parts.filter(Boolean).join(' · ');
}
