// What the build writes into the app: who it is, which version, and what its files must look like.

/** "repo" runs from the source tree, "dev" is a built test version, "prod" a release. */
export type Flavour = 'repo' | 'dev' | 'prod';

/** The names by which Windows, installers and data folders know a product; see identity.json. */
interface ProductIdentity {
  productName: string;
  exe: string;
  packageName: string;
  appId: string;
  /** The name of the product's own folder wherever a system keeps data of apps. */
  dataDir: string;
  artifactBase: string;
}

export interface BuildValues {
  flavour: Flavour;
  /** "1.2.3", or "1.2.3-beta.4". */
  version: string;
  /** Stands beside the app's name, as in "Veldane (beta-4)"; may be empty. */
  label: string;
  /** The day of the build, as in "2026-11-22". */
  date: string;
  /** The app and the uploader-only app that shares its store of uploads. */
  identity: {
    veldane: ProductIdentity;
    uploader: ProductIdentity;
    /** The app's registration with Discord, and where its button there leads. Empty until there is one. */
    discord: { clientId: string; buttonUrl: string };
  };
  /** SHA-256 of the files that analyse replays, in hexadecimal. */
  digests: { worker: string; parser: string };
}

/** Replaced by the build with the values themselves. */
declare const __BUILD__: Partial<BuildValues>;

export function compiledBuildValues(): BuildValues {
  if (typeof __BUILD__ === 'undefined' || !__BUILD__.identity) {
    throw new Error('This build has no identity: scripts/build.mjs compiles it in from identity.json.');
  }
  return __BUILD__ as BuildValues;
}

type Version = Pick<BuildValues, 'version' | 'label' | 'date'>;

export function windowTitle(appName: string, build: Version): string {
  return build.label ? `${appName} (${build.label})` : appName;
}

/** Such as "Veldane 1.2.0-beta.9 · beta-9 · built 2026-11-22 · engine 17.6". */
export function aboutLine(appName: string, build: Version, engine?: string): string {
  const parts = [
    `${appName} ${build.version}`,
    build.label,
    `built ${build.date}`,
    engine && `engine ${engine}`,
  ];
  return parts.filter(Boolean).join(' · ');
}

/** What the flavours do differently. */
export interface FlavourPolicy {
  /** The window's profile lies in the app's own data folder. */
  pinProfile: boolean;
  /** Windows starts the built executable at login, not the runtime with the app's folder. */
  packagedLoginItem: boolean;
  /** Data lies where the system keeps data of apps, not in the source tree. */
  packagedLayout: boolean;
  /** "Start with Windows" writes the user's real list of login items. */
  runValues: boolean;
  /** Data of the app's earlier source checkout is taken over. */
  veldaneLegacyHome: boolean;
  uploadsOff: boolean;
}

export function flavourPolicy(flavour: Flavour): FlavourPolicy {
  const built = flavour !== 'repo';
  return {
    pinProfile: built,
    packagedLoginItem: built,
    packagedLayout: built,
    runValues: flavour !== 'dev',
    veldaneLegacyHome: flavour === 'prod',
    uploadsOff: flavour === 'dev',
  };
}
