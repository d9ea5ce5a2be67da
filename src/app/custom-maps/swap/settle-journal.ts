// Brings the journal and the game's folder together again: at each start, and whenever the game may have changed
// its own files.
import type { GameInstall } from '../../../game/game-install';
import { type Reconciled, reconcile, type SlotFindings } from './reconcile';
import { sidecarFile, slotFile, stockCopyFile } from './slot-places';
import { hashOf } from './swap-files';
import { isBusy, next, type SwapJournal } from './swap-journal';
import { isImportedMap, isOutdated, type SwapEngine } from './swap-run';

/** Fails when a file can't be read now; nothing is known then, and nothing changes. */
export async function settleJournal(
  journal: SwapJournal,
  install: GameInstall,
  engine: SwapEngine,
): Promise<Reconciled> {
  const { dataDir, files } = engine;
  const { gameVersion, platform } = install;
  const file = slotFile(install, journal.target);
  const sidecar = sidecarFile(file);
  const look = async (): Promise<SlotFindings> => {
    const place = { install, target: journal.target };
    const slot = await hashOf(file, files);
    const beside = await hashOf(sidecar, files);
    return {
      slot,
      sidecar: beside && !(await isOutdated(beside.sha256, place, engine)) ? beside.sha256 : null,
      isMap: !!slot && (await isImportedMap(slot.sha256, place, engine)),
      ...(gameVersion && { gameVersion }),
    };
  };
  const newStock = (stock: { sha256: string; bytes: number }, version?: string) => ({
    ...stock,
    sidecar,
    copy: stockCopyFile(dataDir, { platform, gameVersion: version }, journal.target),
    ...(version && { gameVersion: version }),
  });

  const found = await look();
  if (!leftEmpty(journal, found) || !(await putBack(file, sidecar, engine))) {
    return reconcile(journal, found, newStock);
  }
  return reconcile(next(journal, { type: 'restored' }), await look(), newStock);
}

/** A swap was cut off where the original was out of its place and the map not in it yet. */
function leftEmpty(journal: SwapJournal, { gameVersion, sidecar, slot }: SlotFindings): boolean {
  const { state, stock } = journal;
  const cutOff = isBusy(journal) && state !== 'loaded';
  return cutOff && !slot && !!stock && sidecar === stock.sha256 && stock.gameVersion === gameVersion;
}

async function putBack(file: string, sidecar: string, { files, gameRuns }: SwapEngine): Promise<boolean> {
  if ((await gameRuns()) !== false) return false;
  return files.rename(sidecar, file).then(
    () => true,
    () => false,
  );
}
