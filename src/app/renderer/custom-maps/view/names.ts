// How the arenas of the game and the sizes of maps are written.

/** Such as "Circle Pillars" for "Labs_CirclePillars_P". */
export function arenaName(target: string): string {
  const name = /^Labs_([A-Za-z0-9]+)_P$/.exec(target)?.[1];
  return name?.replace(/[a-z](?=[A-Z0-9])/g, '$& ') ?? target;
}

const KB = 1024;
const MB = KB * KB;

export function sizeText(bytes: number): string {
  return bytes < MB ? `${Math.max(1, Math.round(bytes / KB))} KB` : `${(bytes / MB).toFixed(1)} MB`;
}
