import { expect, test } from 'vitest';
import { compareVersions, isNewer, isVersion, versionName } from './version';

test('versions have the order of semantic versioning', () => {
  const ordered = [
    ...['0.9.10', '1.0.0-1', '1.0.0-2', '1.0.0-10', '1.0.0-alpha', '1.0.0-alpha.1', '1.0.0-alpha.beta'],
    ...['1.0.0-beta', '1.0.0-beta.9', '1.0.0-beta.10', '1.0.0-rc.1', '1.0.0', '1.0.1', '1.2.0', '1.10.0'],
  ];
  expect([...ordered].reverse().sort(compareVersions)).toEqual(ordered);
  expect(compareVersions('1.0.0+build.5', '1.0.0')).toBe(0);
  expect(isNewer('1.0.0', '1.0.0-beta.10')).toBe(true);
  expect(isNewer('1.0.0', 'beta')).toBe(false);
});

test.each(['01.0.0', '1.0', '1.0.0-01', '1.0.0-', '1.0.0-a..b', 'v1.0.0', `1.0.0-${'a'.repeat(59)}`])(
  'no version: %s',
  text => {
    expect(isVersion(text)).toBe(false);
  },
);

test.each([
  ['1.0.0-beta.10', '1.0.0 beta-10'],
  ['1.2.0-beta.01', '1.2.0'],
  ['1.2.0-rc.1', '1.2.0'],
  ['1.2.0+build.7', '1.2.0'],
  ['soon', undefined],
])('texts name %s as %s', (version, name) => {
  expect(versionName(version)).toBe(name);
});
