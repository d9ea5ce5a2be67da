import { expect, test } from 'vitest';
import { applyOffline, guardOpenExternal, launchHooks } from './launch-hooks';

const read = (env: NodeJS.ProcessEnv) => launchHooks({ QMT_APP_HOME: '/scratch', ...env }, ['--test-hooks']);

test('without the switch the environment says nothing', () => {
  const env = { QMT_APP_HOME: '/scratch', QMT_TEST_OFFLINE: '1' };
  expect(launchHooks(env, ['veldane'])).toEqual({ enabled: false, uploadsAllowed: true });
});

test('a test launch allows nothing that was not asked for', () => {
  expect(read({})).toMatchObject({ enabled: true, uploadsAllowed: false, userData: '/scratch/userdata' });
});

test.each<[string, string, string, unknown]>([
  ['QMT_APP_SNAPSHOT', ' /pictures ', 'userData', '/pictures/userdata'],
  ['QMT_TEST_DISPLAY', ' 1 ', 'display', 1],
  ['QMT_TEST_DISPLAY', '100', 'display', undefined],
  ['QMT_TEST_DISPLAY', '-1', 'display', undefined],
  ['QMT_TEST_EXPORT_DIR', 'exports', 'exportDir', undefined],
  ['QMT_TEST_OFFLINE', 'true', 'offline', false],
  ['QMT_TEST_FEED_ONLY', '1', 'offline', true],
  ['QMT_TEST_UPDATE_STATE', 'broken', 'updateState', undefined],
])('%s=%s gives %s %s', (name, value, hook, expected) => {
  expect(read({ [name]: value })).toHaveProperty(hook, expected);
});

test.each<[NodeJS.ProcessEnv, RegExp | undefined]>([
  [{ QMT_TEST_FEED_PREFIX: 'staging/beta-12/', QMT_TEST_FEED_ONLY: '1' }, undefined],
  [{ QMT_TEST_FEED_PREFIX: 'staging/beta-12345/', QMT_TEST_FEED_ONLY: '1' }, /exactly staging/],
  [{ QMT_TEST_FEED_PREFIX: '', QMT_TEST_FEED_ONLY: '1' }, /exactly staging/],
  [{ QMT_TEST_FEED_PREFIX: 'staging/beta-12/' }, /needs QMT_TEST_FEED_ONLY/],
  [{ QMT_TEST_FEED_PREFIX: 'x', QMT_APP_HOME: ' ' }, /must set QMT_APP_HOME/],
])('%o is refused with %s', (env, reason) => {
  const { error } = read(env);
  if (reason) expect(error).toMatch(reason);
  else expect(error).toBeUndefined();
});

test('an offline test launch makes no web request', async () => {
  const scope = { fetch: async () => new Response() } as Pick<typeof globalThis, 'fetch'>;
  applyOffline(read({ QMT_TEST_OFFLINE: '1' }), scope);
  await expect(scope.fetch('https://example.com')).rejects.toThrow('no network call');
});

test('a test launch opens no links and warns once', async () => {
  const opened: string[] = [];
  const warnings: string[] = [];
  const open = guardOpenExternal(
    read({}),
    async url => void opened.push(url),
    message => warnings.push(message),
  );
  for (const page of ['a', 'b', 'c']) await open(`https://example.com/${page}`);
  expect({ opened, warnings }).toEqual({
    opened: [],
    warnings: ['A test launch opens no browser window: links are not opened. (first: example.com)'],
  });
});
