import { expect, test } from 'vitest';
import { memoryLoginItems, ownLoginItem } from './own-login-item';

const veldane = { path: 'C:\\Apps\\Veldane.exe', args: [], name: 'Quillmark.CoachPortable' };

test('a copy that Windows could not start is not switched on, but can always be switched off', () => {
  const refusals: string[] = [];
  let problem: string | undefined;
  const own = ownLoginItem({
    items: memoryLoginItems(),
    item: () => veldane,
    problem: () => problem,
    refused: message => void refusals.push(message),
    platform: 'win32',
  });
  own.set(true);
  expect(own.get()).toBe(true);
  problem = "this copy's exe can't be found.";
  own.set(false);
  expect(own.get()).toBe(false);
  own.set(true);
  expect(own.get()).toBe(false);
  expect(refusals).toEqual(["Start with Windows wasn't switched on: this copy's exe can't be found."]);
});

test('Linux has no such list', () => {
  const items = memoryLoginItems();
  const own = ownLoginItem({ items, item: () => veldane, platform: 'linux' });
  own.set(true);
  expect([own.get(), items.get(veldane)]).toEqual([false, false]);
});
