import { describe, expect, test } from 'vitest';
import { appFolderEnv, appLogDir, coachLayout } from './data-folders';

const built = { packaged: true, dataDirName: 'Brantleigh', appPath: '/opt/veldane/app' };

describe('where data lies', () => {
  test('a built app uses both of the folders that Windows gives apps', () => {
    const env = { APPDATA: ' /roaming ', LOCALAPPDATA: '/local' };
    expect(coachLayout({ ...built, env, legacyHome: '/home/ann/Old' })).toEqual({
      dataDir: '/roaming/Brantleigh',
      settingsFile: '/roaming/Brantleigh/analysis-settings.json',
      cacheDir: '/local/Brantleigh/analysis-cache',
      migrateFrom: '/home/ann/Old',
      uploaderLegacyHome: '/home/ann/Old',
    });
  });

  test('a missing folder falls back to the other, then to one beside the app', () => {
    expect(coachLayout({ ...built, env: { APPDATA: '/roaming' } }).cacheDir).toBe(
      '/roaming/Brantleigh/analysis-cache',
    );
    expect(coachLayout({ ...built, env: { APPDATA: '  ' } }).dataDir).toBe('/opt/veldane/Brantleigh');
  });

  test('on Linux everything lies in one folder', () => {
    const env = appFolderEnv({ APPDATA: '/elsewhere' }, () => '/home/ann/.config', 'linux');
    const layout = coachLayout({ ...built, env });
    expect(layout.dataDir).toBe('/home/ann/.config/Brantleigh');
    expect(layout.cacheDir).toBe('/home/ann/.config/Brantleigh/analysis-cache');
    expect(appLogDir('Brantleigh', { env, homeDir: '/home/ann' })).toBe('/home/ann/.config/Brantleigh/logs');
  });

  test('a test launch touches nothing but its scratch folder', () => {
    const env = { APPDATA: '/roaming', LOCALAPPDATA: '/local' };
    const places = {
      ...coachLayout({ ...built, env, testHome: '/scratch', legacyHome: '/home/ann/Old' }),
      logs: appLogDir('Brantleigh', { env, homeDir: '/home/ann', testHome: '/scratch' }),
    };
    for (const place of Object.values(places)) expect(place).toMatch(/^\/scratch/);
  });

  test('a run from the source tree keeps its data in the tree', () => {
    expect(coachLayout({ ...built, packaged: false, appPath: '/src/veldane', env: {} })).toEqual({
      cacheDir: '/src/veldane/data/analysis-cache',
      settingsFile: '/src/veldane/data/analysis-settings.json',
      uploaderLegacyHome: '/src/veldane',
    });
  });
});
