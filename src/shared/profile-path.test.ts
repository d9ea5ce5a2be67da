import { describe, expect, it } from 'vitest';
import { displayPath, redactProfile } from './profile-path';

describe('displayPath', () => {
  it.each([
    ['win32', 'C:\\Users\\ann\\', 'c:\\users\\ANN\\Documents', '%USERPROFILE%\\Documents'],
    ['win32', 'C:\\Users\\ann', 'C:\\Users\\ann', '%USERPROFILE%'],
    ['win32', 'C:\\Users\\ann', 'C:\\Users\\anna', 'C:\\Users\\anna'],
    ['win32', '', '\\\\server\\share', '\\\\server\\share'],
    ['linux', '/home/ann', '/home/ann/Games', '~/Games'],
    ['linux', '/home/ann', '/home/Ann/Games', '/home/Ann/Games'],
    ['linux', '/', '/mnt', '/mnt'],
  ] as const)('on %s with the home folder "%s" shows %s as %s', (platform, profile, path, shown) => {
    expect(displayPath(path, profile, platform)).toBe(shown);
  });
});

describe('redactProfile', () => {
  it.each([
    [
      'win32',
      'C:\\Users\\jos',
      'no c:\\users\\JOS. C:\\Users\\jos2 C:\\Users\\josé',
      'no %USERPROFILE%. C:\\Users\\jos2 C:\\Users\\josé',
    ],
    [
      'linux',
      '/home/a.b',
      '"/home/a.b/x" and /home/a.b_c and /home/axb',
      '"~/x" and /home/a.b_c and /home/axb',
    ],
    ['linux', '', 'nothing to hide', 'nothing to hide'],
  ] as const)('on %s hides "%s" wherever it ends', (platform, profile, text, redacted) => {
    expect(redactProfile(text, profile, platform)).toBe(redacted);
  });
});
