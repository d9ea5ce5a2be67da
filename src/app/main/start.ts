// Starts the app once Electron is ready. The order of the steps is fixed: each uses only what came before it.
import { join } from 'node:path';
import { app, BrowserWindow, clipboard, dialog } from 'electron';
import { MECHANICS_VERSION } from '../../analysis/mechanics/version';
import { refuseUnverifiedParser, setParserWasmBytes } from '../../analysis/parser/parser';
import { ENGINE_VERSION } from '../../analysis/timeline/analyze';
import { isLinux } from '../../shared/platform';
import { createAppIpcHandlers } from '../ipc/app-handlers';
import { aboutLine, windowTitle } from './about';
import { serveAppFiles } from './app-scheme';
import type { Launch } from './launch';
import { registerIpc } from './request-gate';
import { probeRendererSandbox, SANDBOX_MESSAGE } from './sandbox-check';
import { integrityMessage, readVerifiedCode } from './verified-code';
import { createAppWindow, loadMainPage, openProbeWindow } from './windows';

export async function start(launch: Launch): Promise<void> {
  const { build, hooks, log } = launch;
  const appName = build.identity.veldane.productName;
  const appFolder = app.getAppPath();

  serveAppFiles(appFolder);
  if (isLinux() && (await sandboxRefused(launch))) return;
  log.write('info', `Build: VELDANE-BUILD flavour=${build.flavour}`);
  loadAnalysisCode(launch, appFolder);

  const window = createAppWindow({
    title: windowTitle(appName, build),
    appFolder,
    test: hooks.enabled ? { display: hooks.display } : undefined,
  });
  launch.sandboxProbe.holding = false;

  const about = aboutLine(appName, build, `${ENGINE_VERSION}.${MECHANICS_VERSION}`);
  registerIpc({
    ...createAppIpcHandlers({
      about: () => ({ line: about }),
      diagnostics: () => about,
      copyText: text => clipboard.writeText(text),
      openExternal: launch.openExternal,
    }),
    'analysis:test-hooks': () => hooks.enabled,
  });

  await loadMainPage(window);
  launch.mainWindow = window;
}

async function sandboxRefused({ build, log, sandboxProbe }: Launch): Promise<boolean> {
  const problem = await probeRendererSandbox(openProbeWindow, sandboxProbe);
  if (!problem) return false;
  log.write('error', `Veldane quit: the renderer sandbox check failed (${problem}).`);
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  dialog.showErrorBox(build.identity.veldane.productName, SANDBOX_MESSAGE);
  app.exit(1);
  return true;
}

function loadAnalysisCode({ build, log }: Launch, appFolder: string) {
  const read = readVerifiedCode(
    { path: join(appFolder, 'analysis-worker.cjs'), digest: build.digests.worker },
    { path: join(appFolder, 'replay-parser.wasm'), digest: build.digests.parser },
  );
  if ('code' in read) {
    setParserWasmBytes(read.code.wasm);
  } else {
    refuseUnverifiedParser(build.digests.parser);
    log.write('error', integrityMessage(read.bad));
  }
}
