// Readies this clone for opening the app's window: packages, Electron and the build.
import { ensureElectron } from './electron.mjs';
import { alone, ensurePackages, ensureWindowPackages } from './setup.mjs';

/** Answers the Electron executable that starts the app. */
export function readyApp() {
  return alone(async () => {
    ensurePackages();
    ensureWindowPackages();
    const electron = ensureElectron();
    // It uses packages that have only just been installed.
    const { build } = await import('./build.mjs');
    await build();
    return electron;
  });
}
