// A map that the player has built in UDK from a design, on its way into the game.
import { lstatSync, type Stats } from 'node:fs';
import type { MapInstaller } from '../custom-maps/map-installer';
import type { TestResult } from './creator-status';

export interface BuiltMap {
  designId: string;
  /** Of the design. */
  name: string;
  path: string;
}

/** How often it is looked whether the game is still there. */
const CLOSED_LOOK_MS = 1000;
/** Before the game is looked for again when that has failed. */
export const GAME_LOOK_MS = 15_000;

export type Pause = (ms: number) => Promise<void>;

/** Undefined unless the file is there, and no link. */
export function plainFile(path: string): Stats | undefined {
  try {
    const found = lstatSync(path);
    return found.isFile() ? found : undefined;
  } catch {
    return undefined;
  }
}

export async function installBuiltMap(installer: MapInstaller, map: BuiltMap): Promise<TestResult> {
  if (!plainFile(map.path)) return { ok: false, error: 'not-a-file' };
  const { gameActivity, install } = installer.status();
  if (!install) return { ok: false, error: 'no-install' };
  if (gameActivity !== 'not-running') return { ok: false, error: 'game-running' };
  const { designId, name, path } = map;
  try {
    const imported = await installer.importFile(path, { name, madeInVeldane: { designId } });
    if (!imported.ok) return refused(imported);
    const installed = await installer.installMap(imported.map);
    if (!installed.ok) return refused(installed);
    const { at, sha256, target } = installed;
    return { ok: true, target, sha256, at };
  } catch {
    return { ok: false, error: 'failed' };
  }
}

function refused({ error, reason }: { error: string; reason?: string }): TestResult {
  return { ok: false, error, ...(reason && { reason }) };
}

/** The game runs, or nobody can tell. */
export function isGameInTheWay(result: TestResult): boolean {
  return !result.ok && result.error === 'game-running';
}

/** Installs the map once the game is closed; answers nothing when it isn't wanted any more. */
export async function installOnceClosed(
  installer: MapInstaller,
  map: BuiltMap,
  isWanted: () => boolean,
  pause: Pause,
): Promise<TestResult | undefined> {
  let wait = CLOSED_LOOK_MS;
  for (;;) {
    await pause(wait);
    if (!isWanted()) return undefined;
    wait = CLOSED_LOOK_MS;
    if (installer.status().gameActivity !== 'not-running') continue;
    const result = await installBuiltMap(installer, map);
    if (!isGameInTheWay(result)) return result;
    wait = GAME_LOOK_MS;
  }
}
