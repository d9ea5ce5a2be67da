// What a run from the source tree, a test version and a release do differently.
import type { Flavour } from './build-values';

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
