// For tests: a made-up copy of the game on the real disk, and maps to load into it.
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { type GameInstall, gameInstall } from '../../game/game-install';
import { madeFolder } from '../../shared/made-folder';
import { sha256 } from '../../shared/sha256';
import { PACKAGE_MAGIC } from './import/stage-map';
import { JournalFile } from './swap/journal-file';
import { slotFile, stagedFile } from './swap/slot-places';
import { realFiles, type SwapFiles } from './swap/swap-files';
import { DEFAULT_TARGET, type StagedMap, type SwapJournal } from './swap/swap-journal';
import type { SwapEngine } from './swap/swap-run';

export function madePackage(text: string): Buffer {
  return Buffer.concat([PACKAGE_MAGIC, Buffer.from(text)]);
}

export const ORIGINAL = madePackage("the game's own arena");

export interface MadeGame {
  install: GameInstall;
  dataDir: string;
  /** What lies in the arena's place; nothing when it is empty. */
  arena(): string | undefined;
  putArena(content: Uint8Array | null): void;
  /** The names in the folder of the game's packages. */
  names(): string[];
}

export function madeGame(platform: GameInstall['platform'] = 'epic', home = madeFolder()): MadeGame {
  const root = join(home, platform, 'rocketleague');
  const install = gameInstall({ platform, root, source: 'chosen', gameVersion: '1.0' });
  const slot = slotFile(install, DEFAULT_TARGET);
  const put = (file: string, content: Uint8Array) => {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
  };
  put(install.exe, Buffer.from('MZ'));
  put(slot, ORIGINAL);
  put(slotFile(install, 'Labs_Cosmic_P'), madePackage('another arena'));
  return {
    install,
    dataDir: join(home, 'custom-maps'),
    arena: () => {
      try {
        return readFileSync(slot, 'latin1').slice(PACKAGE_MAGIC.length);
      } catch {
        return undefined;
      }
    },
    putArena: content => (content ? put(slot, content) : rmSync(slot)),
    names: () => readdirSync(install.cookedDir).sort(),
  };
}

export function madeMap(dataDir: string, text: string): StagedMap {
  const content = madePackage(text);
  const hash = sha256(content);
  const stagedPath = stagedFile(dataDir, hash);
  mkdirSync(dirname(stagedPath), { recursive: true });
  writeFileSync(stagedPath, content);
  const importedAt = '2026-11-22T10:00:00.000Z';
  return { sha256: hash, bytes: content.length, stagedPath, sourcePath: '', name: text, importedAt };
}

/** An engine on the real disk, on a computer where the game doesn't run. */
export function madeEngine(
  dataDir: string,
  { files, ...changes }: Partial<Omit<SwapEngine, 'files'>> & { files?: Partial<SwapFiles> } = {},
): SwapEngine {
  const journal = new JournalFile(join(dataDir, 'state.json'), () => {});
  return {
    dataDir,
    files: { ...realFiles, ...files },
    gameRuns: async () => false,
    canWrite: async () => true,
    save: (saved: SwapJournal) => journal.save(saved),
    now: () => new Date('2026-11-22T12:00:00Z'),
    pause: async () => {},
    ...changes,
  };
}
