// Where the app begins. This first decides whether the process runs the app at all, then catches what may go
// wrong from the first moment on, and starts the app once Electron is ready.
import { mkdirSync } from 'node:fs';
import { homedir, userInfo } from 'node:os';
import { app, clipboard, crashReporter, dialog, shell } from 'electron';
import { isLinux } from '../../shared/platform';
import { AppLog } from './app-log';
import { registerAppScheme } from './app-scheme';
import { compiledBuildValues } from './build-values';
import { crashDumpDir, pruneCrashDumps } from './crash-dumps';
import { appFolderEnv, appLogDir, defaultCoachDataDir } from './data-folders';
import { flavourPolicy } from './flavour';
import type { Launch } from './launch';
import { applyOffline, guardOpenExternal, launchHooks } from './launch-hooks';
import { nativeDialogs, scriptedDialogs } from './native-dialogs';
import { quitUnlessHeld } from './quit-hold';
import { errorText, redactLine } from './redact-line';
import { SANDBOX_MESSAGE, sandboxWeakeningSwitches } from './sandbox-check';
import { stopServices } from './services';
import { start } from './start';
import { startupFailed } from './startup-failure';
import { bringForward } from './windows';

const build = compiledBuildValues();
const identity = build.identity.veldane;
const policy = flavourPolicy(build.flavour);
const hooks = launchHooks(process.env, process.argv);
applyOffline(hooks, globalThis);

const weakened = isLinux()
  ? sandboxWeakeningSwitches(process.argv, name => app.commandLine.hasSwitch(name))
  : [];
if (isLinux()) app.enableSandbox();

const dataEnv = appFolderEnv(process.env, () => app.getPath('appData'));
const pinned = policy.pinProfile ? defaultCoachDataDir(dataEnv, identity.dataDir) : undefined;
const userData = hooks.enabled ? hooks.userData : pinned;
if (userData) {
  mkdirSync(userData, { recursive: true });
  app.setPath('userData', userData);
}

if (hooks.error) {
  process.stderr.write(`${hooks.error}\n`);
  app.exit(2);
} else if (weakened.length > 0) {
  dialog.showErrorBox(identity.productName, SANDBOX_MESSAGE);
  app.exit(1);
} else if (!app.requestSingleInstanceLock()) {
  app.quit();
} else {
  run();
}

function run(): void {
  if (!isLinux()) app.setAppUserModelId(identity.appId);
  registerAppScheme();

  const logDir = appLogDir(identity.dataDir, { env: dataEnv, homeDir: homedir(), testHome: hooks.home });
  const user = userName();
  const privateTexts = () => ({ profile: homedir(), user });
  const redact = (text: string) => redactLine(text, privateTexts());
  const log = new AppLog(logDir, redact);
  const launch: Launch = {
    build,
    policy,
    hooks,
    dataEnv,
    log,
    privateTexts,
    dialogs: hooks.home
      ? scriptedDialogs(hooks.home, message => log.write('info', message))
      : nativeDialogs(() => launch.mainWindow),
    openExternal: guardOpenExternal(
      hooks,
      url => shell.openExternal(url),
      message => log.write('warn', message),
    ),
    sandboxProbe: { holding: false },
    services: {},
  };

  const failed = (error: unknown) => {
    if (launch.mainWindow) {
      log.write('error', `Unexpected problem: ${errorText(error)}`);
      return;
    }
    startupFailed(error, {
      appName: identity.productName,
      redact,
      logError: message => log.write('error', message),
      showError: box => {
        if (app.isReady() || hooks.enabled) return launch.dialogs.askNow(box);
        dialog.showErrorBox(box.message, box.detail);
        return box.cancelId;
      },
      copyText: text => clipboard.writeText(text),
      exit: code => app.exit(code),
    });
  };
  process.on('uncaughtException', failed);
  process.on('unhandledRejection', failed);
  app.on('render-process-gone', (_event, _page, { reason, exitCode }) =>
    log.write('error', `The window's page stopped (${reason}, exit code ${exitCode}).`),
  );
  app.on('child-process-gone', (_event, { type, reason, exitCode }) =>
    log.write('error', `A ${type} process stopped (${reason}, exit code ${exitCode}).`),
  );
  keepCrashDumps(logDir);

  app.on('second-instance', () => bringForward(launch.mainWindow));
  app.on('window-all-closed', () => quitUnlessHeld([launch.sandboxProbe], () => app.quit()));
  // Not before: while a window is open, its player may still decide to stay.
  app.on('will-quit', () => stopServices(launch.services, message => log.write('error', message)));

  app
    .whenReady()
    .then(() => start(launch))
    .catch(failed);
}

function keepCrashDumps(logDir: string): void {
  const folder = crashDumpDir(logDir, app.getPath('crashDumps'));
  if (folder !== app.getPath('crashDumps')) {
    mkdirSync(folder, { recursive: true });
    app.setPath('crashDumps', folder);
  }
  pruneCrashDumps(folder);
  crashReporter.start({ uploadToServer: false, compress: true });
}

function userName(): string | undefined {
  try {
    return userInfo().username;
  } catch {
    return undefined;
  }
}
