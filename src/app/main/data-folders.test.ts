import { describe, expect, test } from 'vitest';
import { appFolderEnv, appLogDir, coachLayout, type LayoutInput, mapsDir } from './data-folders';

/** Paths as Linux writes them, on whichever system the test runs. */
const slashed = <Paths>(paths: Paths): Paths => JSON.parse(JSON.stringify(paths).replaceAll('\\\\', '/'));

const layout = (input: Partial<LayoutInput>) =>
  slashed(
    coachLayout({
      packaged: true,
      dataDirName: 'Brantleigh',
      appPath: '/opt/veldane/app',
      env: {},
      ...input,
    }),
  );
const logDir = (places: { env: NodeJS.ProcessEnv; testHome?: string }) =>
  slashed(appLogDir('Brantleigh', { homeDir: '/home/ann', ...places }));

describe('where data lies', () => {
  test('a built app uses both of the folders that Windows gives apps', () => {
    const env = { APPDATA: ' /roaming ', LOCALAPPDATA: '/local' };
    expect(layout({ env, legacyHome: '/home/ann/Old' })).toEqual({
      dataDir: '/roaming/Brantleigh',
      settingsFile: '/roaming/Brantleigh/analysis-settings.json',
      cacheDir: '/local/Brantleigh/analysis-cache',
      migrateFrom: '/home/ann/Old',
      uploaderLegacyHome: '/home/ann/Old',
    });
  });

  test('a missing folder falls back to the other, then to one beside the app', () => {
    expect(layout({ env: { APPDATA: '/roaming' } }).cacheDir).toBe('/roaming/Brantleigh/analysis-cache');
    expect(layout({ env: { APPDATA: '  ' } }).dataDir).toBe('/opt/veldane/Brantleigh');
  });

  test('on Linux everything lies in one folder', () => {
    const env = appFolderEnv({ APPDATA: '/elsewhere' }, () => '/home/ann/.config', 'linux');
    expect(layout({ env })).toMatchObject({
      dataDir: '/home/ann/.config/Brantleigh',
      cacheDir: '/home/ann/.config/Brantleigh/analysis-cache',
    });
    expect(logDir({ env })).toBe('/home/ann/.config/Brantleigh/logs');
  });

  test('a test launch touches nothing but its scratch folder', () => {
    const env = { APPDATA: '/roaming', LOCALAPPDATA: '/local' };
    const places = {
      ...layout({ env, testHome: '/scratch', legacyHome: '/home/ann/Old' }),
      logs: logDir({ env, testHome: '/scratch' }),
    };
    for (const place of Object.values(places)) expect(place).toMatch(/^\/scratch/);
  });

  test('a run from the source tree keeps its data in the tree', () => {
    expect(layout({ packaged: false, appPath: '/src/veldane' })).toEqual({
      cacheDir: '/src/veldane/data/analysis-cache',
      settingsFile: '/src/veldane/data/analysis-settings.json',
      uploaderLegacyHome: '/src/veldane',
    });
  });

  test.each([
    ['linux', {}, '/home/ann/.local/share/veldane/custom-maps'],
    ['linux', { XDG_DATA_HOME: '/data' }, '/data/veldane/custom-maps'],
    ['linux', { XDG_DATA_HOME: 'data' }, '/home/ann/.local/share/veldane/custom-maps'],
    ['win32', { LOCALAPPDATA: 'C:\\Local' }, 'C:\\Local\\veldane\\custom-maps'],
    // Nobody's own folder.
    ['win32', { LOCALAPPDATA: '%LOCALAPPDATA%' }, undefined],
    ['win32', { LOCALAPPDATA: '\\\\server\\ann' }, undefined],
  ] as const)('on %s with %j, custom maps are kept in a folder of their own', (platform, env, folder) => {
    expect(mapsDir('custom-maps', env, { homeDir: '/home/ann' }, platform)).toBe(folder);
  });
});
