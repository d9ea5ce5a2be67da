// Where the app begins. This decides whether the process runs the app at all, and starts it once Electron is
// ready.
import { accessSync, constants, mkdirSync } from 'node:fs';
import { homedir, userInfo } from 'node:os';
import { app, clipboard, crashReporter, dialog, shell } from 'electron';
import { isLinux } from '../../shared/platform';
import { AppLog } from './app-log';
import { registerAppScheme } from './app-scheme';
import { compiledBuildValues, flavourPolicy } from './build';
import { crashDumpDir, pruneCrashDumps } from './crash-dumps';
import { appFolderEnv, appLogDir, defaultCoachDataDir } from './data-folders';
import { errorText } from './error-text';
import { type Launch, stopServices } from './launch';
import { applyOffline, guardOpenExternal, launchHooks } from './launch-hooks';
import { nativeDialogs, scriptedDialogs } from './native-dialogs';
import { redactLine } from './redact-line';
import { SANDBOX_MESSAGE, sandboxWeakeningSwitches } from './sandbox-check';
import { start } from './start';
import { startupFailed } from './startup-failure';
import { bringForward } from './windows';

let current: Launch | undefined;

// Before anything can fail: a process that lives on without a window keeps every later start from opening one.
process.on('uncaughtException', failed);
process.on('unhandledRejection', failed);
current = thisLaunch();
begin(current);

function thisLaunch(): Launch {
  const build = compiledBuildValues();
  const hooks = launchHooks(process.env, process.argv);
  const dataEnv = appFolderEnv(process.env, () => app.getPath('appData'));
  const user = userName();
  const privateTexts = () => ({ profile: homedir(), user });
  const log = new AppLog(
    appLogDir(build.identity.veldane.dataDir, { env: dataEnv, homeDir: homedir(), testHome: hooks.home }),
    text => redactLine(text, privateTexts()),
  );
  return {
    build,
    policy: flavourPolicy(build.flavour),
    hooks,
    dataEnv,
    log,
    privateTexts,
    dialogs: hooks.home
      ? scriptedDialogs(hooks.home, message => log.write('info', message))
      : nativeDialogs(() => current?.mainWindow),
    openExternal: guardOpenExternal(
      hooks,
      url => shell.openExternal(url),
      message => log.write('warn', message),
    ),
    services: {},
  };
}

function begin(launch: Launch): void {
  const { hooks, build } = launch;
  applyOffline(hooks, globalThis);
  const weakened =
    isLinux() && sandboxWeakeningSwitches(process.argv, name => app.commandLine.hasSwitch(name)).length > 0;
  if (isLinux()) app.enableSandbox();

  if (hooks.error) {
    process.stderr.write(`${hooks.error}\n`);
    app.exit(2);
  } else if (weakened) {
    dialog.showErrorBox(build.identity.veldane.productName, SANDBOX_MESSAGE);
    app.exit(1);
  } else {
    chooseProfile(launch);
    if (app.requestSingleInstanceLock()) run(launch);
    else app.quit();
  }
}

/** The folder of the window's profile also tells which running app a second start belongs to. */
function chooseProfile({ build, policy, hooks, dataEnv }: Launch): void {
  const pinned = policy.pinProfile && defaultCoachDataDir(dataEnv, build.identity.veldane.dataDir);
  const folder = (hooks.enabled ? hooks.userData : pinned) || app.getPath('userData');
  // Electron itself ends without a word when it can't make the folder or write there.
  mkdirSync(folder, { recursive: true });
  accessSync(folder, constants.W_OK);
  app.setPath('userData', folder);
}

function run(launch: Launch): void {
  const { build, log, services } = launch;
  const logError = (message: string) => log.write('error', message);
  if (!isLinux()) app.setAppUserModelId(build.identity.veldane.appId);
  registerAppScheme();
  app.on('render-process-gone', (_event, _page, { reason, exitCode }) =>
    logError(`The window's page stopped (${reason}, exit code ${exitCode}).`),
  );
  app.on('child-process-gone', (_event, { type, reason, exitCode }) =>
    logError(`A ${type} process stopped (${reason}, exit code ${exitCode}).`),
  );
  keepCrashDumps(log);

  app.on('second-instance', () => bringForward(launch.mainWindow));
  // The main window ends the app when it closes, not one that stands in for it during the start.
  app.on('window-all-closed', () => {});
  // Not before: while a window is open, its player may still decide to stay.
  app.on('will-quit', () => stopServices(services, logError));
  app
    .whenReady()
    .then(() => start(launch))
    .catch(failed);
}

/** An app that can't keep dumps of its crashes is still worth starting. */
function keepCrashDumps(log: AppLog): void {
  try {
    const folder = crashDumpDir(log.folder, app.getPath('crashDumps'));
    if (folder !== app.getPath('crashDumps')) {
      mkdirSync(folder, { recursive: true });
      app.setPath('crashDumps', folder);
    }
    pruneCrashDumps(folder);
    crashReporter.start({ uploadToServer: false, compress: true });
  } catch (error) {
    log.write('warn', `Crashes leave no dumps in this run: ${errorText(error)}`);
  }
}

function failed(error: unknown): void {
  if (!current) {
    dialog.showErrorBox(app.getName(), errorText(error));
    app.exit(1);
    return;
  }
  const { build, dialogs, hooks, log, mainWindow, privateTexts } = current;
  if (mainWindow) {
    log.write('error', `Unexpected problem: ${errorText(error)}`);
    return;
  }
  startupFailed(error, {
    appName: build.identity.veldane.productName,
    redact: text => redactLine(text, privateTexts()),
    logError: message => log.write('error', message),
    showError: box => {
      if (app.isReady() || hooks.enabled) return dialogs.askNow(box);
      dialog.showErrorBox(box.message, box.detail);
      return box.cancelId;
    },
    copyText: text => clipboard.writeText(text),
    exit: code => app.exit(code),
  });
}

function userName(): string | undefined {
  try {
    return userInfo().username;
  } catch {
    return undefined;
  }
}
