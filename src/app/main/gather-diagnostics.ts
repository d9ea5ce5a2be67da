// Gathers what the diagnostics report says, from the state of the moment the player asks for it.
import { existsSync } from 'node:fs';
import { homedir, release } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { oneDriveRootsFromEnv } from '../../game/documents-folders';
import { resolveKnownDocuments } from '../../game/known-documents';
import { ReplayFolderScout } from '../../game/replay-folder-scout';
import type { CoachLayout } from './data-folders';
import { diagnosticFolders, gamePlatform } from './diagnostic-folders';
import { buildDiagnostics, LOG_LINES } from './diagnostics';
import type { Launch } from './launch';

export async function gatherDiagnostics(launch: Launch, layout: CoachLayout, about: string): Promise<string> {
  const { build, hooks, log, privateTexts } = launch;
  const knownDocuments = hooks.home ? null : await resolveKnownDocuments(process.env);
  const found = await new ReplayFolderScout().resolve({
    userProfile: hooks.home ?? homedir(),
    documentsDir: hooks.home ? join(hooks.home, 'Documents') : app.getPath('documents'),
    knownDocuments: knownDocuments?.dir,
    oneDriveRoots: hooks.home ? [] : oneDriveRootsFromEnv(process.env),
  });
  return buildDiagnostics({
    appName: build.identity.veldane.productName,
    about,
    folders: diagnosticFolders({
      replayDir: found.replayDirs[0] ?? '',
      replayDirAuto: true,
      found,
      inUse: found,
      logsExist: found.logsDir !== null && existsSync(found.logsDir),
      knownDocuments,
      dataDir: layout.dataDir,
    }),
    gamePlatform: gamePlatform(found.replayDirs),
    log: log.tail(LOG_LINES),
    privateTexts: privateTexts(),
    names: [],
    osRelease: release(),
  });
}
