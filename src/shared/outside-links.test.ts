import { describe, expect, test } from 'vitest';
import { BALLCHASING, LINKS, STEAM_COMMUNITY, TRAINING_PACKS } from './addresses';
import {
  coachingSourceUrl,
  customMapSiteUrl,
  mapPageUrl,
  safeExternalUrl,
  VELDANE_LINKS,
  workshopUrl,
} from './outside-links';

const { host } = new URL(LINKS.download);
const steamFile = `${STEAM_COMMUNITY}/sharedfiles/filedetails/`;
const mapPage = `${LINKS.customMapsCorbenna}/`;

describe('what a page may open', () => {
  test.each([
    [`HTTPS://${host.toUpperCase()}:443/download`, LINKS.download],
    [`${BALLCHASING}/replay/1?tab=2#x`, `${BALLCHASING}/replay/1?tab=2#x`],
    [`${BALLCHASING.replace('//', '//www.')}/`, `${BALLCHASING.replace('//', '//www.')}/`],
    [LINKS.customMapsWorkshop, LINKS.customMapsWorkshop],
  ])('%s', (address, opened) => {
    expect(safeExternalUrl(address, VELDANE_LINKS)).toBe(opened);
  });

  test.each([
    `http://${host}/download`,
    `https://player@${host}/download`,
    `https://${host}:8443/download`,
    `${LINKS.download}?x=1`,
    `${LINKS.download}#x`,
    `https://${host}/`,
    BALLCHASING.replace('//', '//evil.'),
    `${BALLCHASING}.evil.example/`,
    `${BALLCHASING}/replay/${'1'.repeat(2000)}`,
    'javascript:alert(1)',
    'no address',
    undefined,
    { href: LINKS.download },
  ])('not %s', address => {
    expect(safeExternalUrl(address, VELDANE_LINKS)).toBeUndefined();
  });
});

test('a prefix ends where a path segment ends', () => {
  const rules = [{ host, path: '/maps' }];
  const opened = ['/maps', '/maps/7', '/mapsx', '/maps/../x'].map(path =>
    safeExternalUrl(`https://${host}${path}`, rules),
  );
  expect(opened).toEqual([`https://${host}/maps`, `https://${host}/maps/7`, undefined, undefined]);
});

test.each([
  [`${steamFile}?id=123`, true],
  [`${steamFile}?id=123&x=1`, false],
  [`${steamFile}?id=${'1'.repeat(21)}`, false],
  [`${steamFile}?id=123#x`, false],
  [steamFile, false],
  [`${TRAINING_PACKS}/training-packs/aerials`, true],
  [`${TRAINING_PACKS}/training-packs/aerials?x=1`, false],
  [`${TRAINING_PACKS}/training-packs`, false],
  [`${TRAINING_PACKS}/training-packs/../login`, false],
])('drill source %s: %s', (address, opens) => {
  expect(coachingSourceUrl(address)).toBe(opens ? address : undefined);
});

test('a Workshop page is built from a number in a text', () => {
  expect(workshopUrl('0123')).toBe(`${steamFile}?id=0123`);
  expect(['12a', '', 12].map(workshopUrl)).toEqual([undefined, undefined, undefined]);
});

test('a map page is a number under /maps/', () => {
  expect(mapPageUrl(`${mapPage}123456789`)).toBe(`${mapPage}123456789`);
  const others = ['1234567890', '12/', '12?x=1', '12#x', ''].map(rest => mapPageUrl(mapPage + rest));
  expect(others).toEqual([undefined, undefined, undefined, undefined, undefined]);
});

test('a custom map site is one of three names', () => {
  expect(customMapSiteUrl('corbenna')).toBe(LINKS.customMapsCorbenna);
  expect(['toString', 'Workshop', 1].map(customMapSiteUrl)).toEqual([undefined, undefined, undefined]);
});
