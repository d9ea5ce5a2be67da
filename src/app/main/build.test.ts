import { expect, test } from 'vitest';
import { aboutLine, windowTitle } from './build';

const beta = { version: '1.0.0-beta.9', label: 'beta-9', date: '2026-11-22' };
const release = { ...beta, version: '1.0.0', label: '' };

test('the app names its version, label, day and engine, leaving out what it lacks', () => {
  expect(aboutLine('Veldane', beta, '17.6')).toBe(
    'Veldane 1.0.0-beta.9 · beta-9 · built 2026-11-22 · engine 17.6',
  );
  expect(aboutLine('Veldane', release)).toBe('Veldane 1.0.0 · built 2026-11-22');
  expect([windowTitle('Veldane', beta), windowTitle('Veldane', release)]).toEqual([
    'Veldane (beta-9)',
    'Veldane',
  ]);
});
