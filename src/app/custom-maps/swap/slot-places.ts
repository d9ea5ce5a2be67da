// Where the files of an arena lie: its place in the game's folder, and the two places that keep the game's own.
import { basename, dirname, join } from 'node:path';
import type { GameInstall } from '../../../game/game-install';
import { hashOf, type SwapFiles } from './swap-files';
import type { InstallRef } from './swap-journal';

/** Ends the name of a file that is still being copied. */
const COPY_SUFFIX = '.veldane-tmp';
const SIDECAR_SUFFIX = '.veldane-stock';
const LEFTOVER = /\.\d+\.veldane-tmp$|^\.veldane-probe-[\w-]+$/;

export function slotFile({ cookedDir }: Pick<GameInstall, 'cookedDir'>, target: string): string {
  return join(cookedDir, `${target}.upk`);
}

/** Where the game's own arena lies while a map has its place. */
export function sidecarFile(slot: string): string {
  return `${slot}${SIDECAR_SUFFIX}`;
}

/** The arena, such as "Labs_Underpass_P", beside whose place a file of this name keeps the original. */
export function sidecarTarget(name: string): string | undefined {
  const slot = `.upk${SIDECAR_SUFFIX}`;
  return name.endsWith(slot) ? name.slice(0, -slot.length) : undefined;
}

export function temporaryBeside(file: string): string {
  return `${file}.${process.pid}${COPY_SUFFIX}`;
}

/** Removes what runs that were cut off left in a folder. */
export async function removeLeftovers(folder: string, files: SwapFiles): Promise<void> {
  for (const name of await files.readdir(folder).catch(() => [])) {
    if (LEFTOVER.test(name)) await files.rm(join(folder, name)).catch(() => {});
  }
}

export function stagedFile(dataDir: string, sha256: string): string {
  return join(dataDir, 'staged', `${sha256}.upk`);
}

/** The version of the game as a folder name. */
function versionFolder(gameVersion: string | undefined): string {
  return gameVersion?.replace(/[^A-Za-z0-9._+-]/g, '_').slice(0, 80) || 'unknown';
}

export function stockCopyFile(
  dataDir: string,
  { gameVersion, platform }: Pick<InstallRef, 'platform' | 'gameVersion'>,
  target: string,
): string {
  return join(dataDir, 'stock', platform, versionFolder(gameVersion), `${target}.upk`);
}

/** Every copy of an arena that is kept for one shop's game, of whatever version. */
export async function stockCopies(
  dataDir: string,
  platform: InstallRef['platform'],
  target: string,
  files: SwapFiles,
): Promise<string[]> {
  const versions = join(dataDir, 'stock', platform);
  const copies: string[] = [];
  for (const version of await files.readdir(versions).catch(() => [])) {
    const folder = join(versions, version);
    for (const name of await files.readdir(folder).catch(() => [])) {
      // A second original of the same version has its hash in the name: "Labs_Underpass_P.0123456789ab.upk".
      if (name.endsWith('.upk') && name.split('.')[0] === target) copies.push(join(folder, name));
    }
  }
  return copies;
}

export async function copyWithHash(
  copies: readonly string[],
  sha256: string,
  files: SwapFiles,
): Promise<string | undefined> {
  for (const copy of copies) {
    if ((await hashOf(copy, files).catch(() => null))?.sha256 === sha256) return copy;
  }
  return undefined;
}

/** Whether a kept copy is of this version of the game. */
export function isOfVersion(copy: string, gameVersion: string | undefined): boolean {
  return basename(dirname(copy)) === versionFolder(gameVersion);
}
