import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { madeFolder } from '../shared/made-folder';
import { type DisplayMode, DisplayModeSource, parseDisplayMode, SYSTEM_SETTINGS_INI } from './display-mode';

const settings = (fullscreen: string, borderless: string) =>
  `[SystemSettings]\r\nFullscreen=${fullscreen}\r\nBorderless=${borderless}\r\n`;

test.each<[string, DisplayMode]>([
  [settings('True', 'True'), 'fullscreen'],
  [settings('False', 'True'), 'borderless'],
  [settings('False', 'False'), 'windowed'],
  [settings('False', 'Maybe'), 'unknown'],
  ['[ systemsettings ]\n  Fullscreen = TRUE  \n', 'fullscreen'],
  ['[SystemSettings]\nFullscreen=False\n; Borderless=True\n[Other]\nBorderless=True', 'unknown'],
  [`[SystemSettingsBucket1]\nFullscreen=True\n${settings('False', 'False')}`, 'windowed'],
  ['', 'unknown'],
])('the settings %j mean %s', (ini, mode) => {
  expect(parseDisplayMode(ini)).toBe(mode);
});

test('a change in the game is noticed, also after the player has moved to another install', async () => {
  const [steam, epic] = ['steam', 'epic'].map(name => {
    const folder = join(madeFolder(), name);
    mkdirSync(folder);
    return join(folder, SYSTEM_SETTINGS_INI);
  });
  writeFileSync(steam, settings('False', 'True'));
  writeFileSync(epic, `${settings('True', 'False')}${' '.repeat(256 * 1024)}`);
  let file: string | null = steam;
  const heard: DisplayMode[] = [];
  const source = new DisplayModeSource({ file: () => file, log: () => {} });
  source.onChange(mode => void heard.push(mode));

  expect(source.refresh()).toBe('borderless');
  writeFileSync(steam, settings('False', 'False'));
  await expect.poll(() => source.current()).toBe('windowed');
  file = epic;
  expect(source.refresh()).toBe('unknown');
  writeFileSync(epic, settings('True', 'False'));
  await expect.poll(() => source.current()).toBe('fullscreen');
  expect(heard).toEqual(['borderless', 'windowed', 'unknown', 'fullscreen']);
  source.stop();
});

test("a folder that the game makes later, or anew, is followed once it's there", async () => {
  const folder = join(madeFolder(), 'Config');
  const file = join(folder, SYSTEM_SETTINGS_INI);
  const logged: string[] = [];
  const source = new DisplayModeSource({ file: () => file, log: line => void logged.push(line) });
  source.refresh();
  source.refresh();
  expect(logged).toEqual([
    expect.stringMatching(/^Not watching .*Config: .*; the file is still read at start/),
  ]);

  for (const old of ['1', '2']) {
    mkdirSync(folder);
    writeFileSync(file, settings('True', 'False'));
    expect(source.refresh()).toBe('fullscreen');
    writeFileSync(file, settings('False', 'True'));
    await expect.poll(() => source.current()).toBe('borderless');
    renameSync(folder, folder + old);
  }
  source.stop();
});
