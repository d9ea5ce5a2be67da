// Versions of the app, such as "1.2.0-beta.3", in the syntax and the order of Semantic Versioning 2.0.0.

const NUMBER = '(?:0|[1-9]\\d*)';
const PRE_RELEASE = `(?:${NUMBER}|\\d*[A-Za-z-][0-9A-Za-z-]*)`;
const BUILD = '[0-9A-Za-z-]+';
const VERSION = new RegExp(
  `^(${NUMBER})\\.(${NUMBER})\\.(${NUMBER})` +
    `(?:-(${PRE_RELEASE}(?:\\.${PRE_RELEASE})*))?(?:\\+${BUILD}(?:\\.${BUILD})*)?$`,
);
const BETA = /^(\d+\.\d+\.\d+)-beta\.([1-9]\d*)$/;
const CORE = /^\d+\.\d+\.\d+/;
const MAX_CHARS = 64;

export function isVersion(value: unknown): value is string {
  return typeof value === 'string' && value.length <= MAX_CHARS && VERSION.test(value);
}

/** Below 0 when `a` comes before `b`, 0 when neither does. */
export function compareVersions(a: string, b: string): number {
  const [ownNumbers, ownPre] = parse(a);
  const [otherNumbers, otherPre] = parse(b);
  for (const [place, number] of ownNumbers.entries()) {
    if (number !== otherNumbers[place]) return number - otherNumbers[place];
  }
  if (!ownPre || !otherPre) return Number(!ownPre) - Number(!otherPre);
  for (const [place, identifier] of ownPre.entries()) {
    const other = otherPre[place];
    if (other === undefined) return 1;
    const order = compareIdentifiers(identifier, other);
    if (order !== 0) return order;
  }
  return ownPre.length - otherPre.length;
}

function parse(version: string): [numbers: number[], preRelease: string[] | undefined] {
  const parts = VERSION.exec(version);
  if (!parts) throw new Error(`not a version: ${version}`);
  return [parts.slice(1, 4).map(Number), parts[4]?.split('.')];
}

function compareIdentifiers(a: string, b: string): number {
  const numeric = [a, b].map(identifier => /^\d+$/.test(identifier));
  if (numeric[0] && numeric[1]) return Number(a) - Number(b);
  if (numeric[0] !== numeric[1]) return numeric[0] ? -1 : 1;
  return a === b ? 0 : a < b ? -1 : 1;
}

/** False when either is no version. */
export function isNewer(a: string, b: string): boolean {
  return VERSION.test(a) && VERSION.test(b) && compareVersions(a, b) > 0;
}

/** As texts name a version: "1.0.0 beta-10" for "1.0.0-beta.10", and "1.2.0" for "1.2.0-rc.1". */
export function versionName(version: string): string | undefined {
  const beta = BETA.exec(version);
  return beta ? `${beta[1]} beta-${beta[2]}` : CORE.exec(version)?.[0];
}

/** The same for a version that may have no such name. */
export function shownVersion(version: string): string {
  return versionName(version) ?? version;
}
