import * as fs from 'node:fs';
import { expect, test, vi } from 'vitest';
import { memoryLoginItems } from './own-login-item';
import { recordingAtLogin } from './recording-at-login';

vi.mock('node:fs');

const UPLOADER = 'D:\\Apps\\Veldane Uploader.exe';

function setUp(pointer: string | undefined, platform: NodeJS.Platform = 'win32') {
  vi.mocked(fs.readFileSync).mockImplementation(() => {
    if (pointer === undefined) throw new Error('ENOENT');
    return pointer;
  });
  vi.mocked(fs.statSync).mockReturnValue({ isFile: () => true } as fs.Stats);
  const veldane = { path: 'D:\\Apps\\Veldane.exe', args: [], name: 'Veldane' };
  const items = memoryLoginItems();
  const own = {
    get: () => items.get(veldane),
    set: (openAtLogin: boolean) => items.set({ ...veldane, openAtLogin }),
  };
  return recordingAtLogin({
    storeDir: 'D:\\Store',
    items,
    uploaderId: 'Id',
    own,
    platform,
  });
}

test('the Uploader starts at login where it is installed', () => {
  const autostart = setUp(JSON.stringify({ exe: UPLOADER }));
  expect(autostart.get()).toEqual({ starts: false, uploader: UPLOADER });
  expect(autostart.enable()).toEqual({ starts: true, uploader: UPLOADER });
});

test.each([
  undefined,
  '{"exe":',
  JSON.stringify({ exe: 'D:\\Apps\\other.exe' }),
  JSON.stringify({ exe: 'D:\\Apps\\..\\Veldane Uploader.exe' }),
  JSON.stringify({ exe: 'Veldane Uploader.exe' }),
])('with %s for its place, Veldane itself starts', pointer => {
  const autostart = setUp(pointer);
  expect([autostart.get(), autostart.enable()]).toEqual([{ starts: false }, { starts: true }]);
});

test('Linux starts nothing at login', () => {
  const autostart = setUp(JSON.stringify({ exe: UPLOADER }), 'linux');
  expect([autostart.get(), autostart.enable()]).toEqual([null, null]);
});
