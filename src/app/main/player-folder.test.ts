import { join } from 'node:path';
import { expect, test } from 'vitest';
import { playerFolder } from './player-folder';

test('a folder on a drive that is not connected keeps the app from nothing', () => {
  const getPath = (name: string) => {
    if (name === 'documents') throw new Error("Failed to get 'documents' path");
    return join('users', 'ann', name === 'home' ? '' : 'Saved');
  };
  expect(playerFolder('documents', { getPath })).toBe(join('users', 'ann', 'Documents'));
  expect(playerFolder('downloads', { getPath })).toBe(join('users', 'ann', 'Saved'));
});
