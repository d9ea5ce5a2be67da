import { expect, test } from 'vitest';
import { setupIntro, setupReason, setupTitle } from './setup-texts';

test.each([
  ['no_token', {}, 'linux', /^Connect to/, /You only have to do this once/, /^$/],
  ['connected', { configured: true }, 'linux', /^Change your/, /already saved/, /^$/],
  [
    'unauthorized',
    { configured: true },
    'linux',
    /needs updating/,
    /^$/,
    /^Ballchasing rejected your saved key/,
  ],
  [
    'invalid_token',
    { helperBlocked: true },
    'linux',
    /can't be read right now/,
    /^$/,
    /keyring .* is locked/,
  ],
  ['invalid_token', { helperBlocked: true }, 'win32', /can't be read right now/, /^$/, /PowerShell/],
  ['invalid_token', { unreadable: true }, 'win32', /enter your .* again/, /^$/, /This Windows account can't/],
  ['invalid_token', {}, 'win32', /enter your .* again/, /^$/, /looks damaged/],
] as const)('a player with the connection "%s" and a key that is %j on %s reads what to do', (...state) => {
  const [connection, key, os, title, intro, reason] = state;
  const keyState = { connection, token: { configured: false, ...key } };
  expect(setupTitle(keyState)).toMatch(title);
  expect(setupIntro(keyState)).toMatch(intro);
  expect(setupReason(keyState, os)).toMatch(reason);
});
