import { join } from 'node:path';
import type { Session } from 'electron';
import { expect, test } from 'vitest';
import { UPDATE_FEED } from '../../../shared/addresses';
import {
  applyOffline,
  guardFeedSession,
  guardOpenExternal,
  launchHooks,
  testFeed,
  testPlacement,
} from './launch-hooks';

const read = (env: NodeJS.ProcessEnv) => launchHooks({ QMT_APP_HOME: '/scratch', ...env }, ['--test-hooks']);

test('without the switch the environment says nothing', () => {
  const env = {
    QMT_APP_HOME: '/scratch',
    QMT_TEST_OFFLINE: '1',
    QMT_TEST_BALLCHASING: 'http://127.0.0.1:8000',
  };
  expect(launchHooks(env, ['veldane'])).toEqual({ enabled: false, uploadsAllowed: true });
});

test('a test launch allows nothing that was not asked for', () => {
  expect(read({})).toMatchObject({
    enabled: true,
    uploadsAllowed: false,
    userData: join('/scratch', 'userdata'),
  });
});

test.each<[string, string, string, unknown]>([
  ['QMT_APP_SNAPSHOT', ' /pictures ', 'userData', join('/pictures', 'userdata')],
  ['QMT_TEST_DISPLAY', ' 1 ', 'display', 1],
  ['QMT_TEST_DISPLAY', '100', 'display', undefined],
  ['QMT_TEST_DISPLAY', '-1', 'display', undefined],
  ['QMT_TEST_EXPORT_DIR', 'exports', 'exportDir', undefined],
  ['QMT_TEST_OFFLINE', 'true', 'offline', false],
  ['QMT_TEST_FEED_ONLY', '1', 'offline', true],
  ['QMT_TEST_UPDATE_STATE', 'broken', 'updateState', undefined],
  ['QMT_TEST_BALLCHASING', 'http://127.0.0.1:8000', 'ballchasing', 'http://127.0.0.1:8000'],
  ['QMT_TEST_BALLCHASING', 'https://127.0.0.1:8000', 'ballchasing', undefined],
  ['QMT_TEST_BALLCHASING', 'http://127.0.0.1:8000@evil.example', 'ballchasing', undefined],
  ['QMT_TEST_BALLCHASING', 'http://127.0.0.1.evil.example:80', 'ballchasing', undefined],
  ['QMT_TEST_BALLCHASING', 'http://localhost:8000', 'ballchasing', undefined],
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

const feedOnly = read({ QMT_TEST_FEED_ONLY: '1' });
const { origin, host } = new URL(UPDATE_FEED);

test.each([
  [`${origin}/veldane/`, 'staging/beta-3/', `${origin}/staging/beta-3/veldane/`],
  [`${origin}/veldane/`, undefined, `${origin}/veldane/`],
  [`${origin}/a/b/`, undefined, undefined],
  [`https://${host}:8443/veldane/`, undefined, undefined],
  [`http://${host}/veldane/`, undefined, undefined],
  ['https://other.example/veldane/', undefined, undefined],
])('%s with prefix %s is tried out at %s', (feed, feedPrefix, tried) => {
  expect(testFeed(feed, { ...feedOnly, feedPrefix })).toBe(tried);
});

test('only the feed is reached, and the first refusal is told', () => {
  type Listener = (request: { url: string }, answer: (decision: { cancel: boolean }) => void) => void;
  const listeners: Listener[] = [];
  const session = { webRequest: { onBeforeRequest: (listener: Listener) => listeners.push(listener) } };
  const warnings: string[] = [];
  guardFeedSession(feedOnly, session as unknown as Session, message => void warnings.push(message));

  const cancelled: boolean[] = [];
  for (const url of [`${origin}/veldane/latest.yml`, 'https://a.example/', 'https://b.example/']) {
    listeners[0]({ url }, ({ cancel }) => void cancelled.push(cancel));
  }
  expect(cancelled).toEqual([false, true, true]);
  expect(warnings).toEqual([expect.stringMatching(/a request was cancelled\. \(first: a\.example\)$/)]);
});

const display = (id: number, x: number, width: number, height: number) => ({
  id,
  workArea: { x, y: 0, width, height },
});
const primary = display(1, 0, 1920, 1080);
const wide = display(2, 1920, 1600, 900);
const tall = display(3, 3520, 1000, 1600);
const place = (displays: (typeof primary)[], wanted?: number) =>
  testPlacement(displays, 1, wanted, 1180, 820);

test('test windows open on a secondary display, a tall one first, or on none', () => {
  const onWide = { bounds: { x: 2130, y: 40, width: 1180, height: 820 } };
  const onTall = { bounds: { x: 3520, y: 390, width: 1000, height: 820 } };
  expect(place([primary, wide, tall])).toEqual(onTall);
  expect(place([primary, wide, tall], 1)).toEqual(onWide);
  expect(place([primary, wide, tall], 0)).toEqual(onTall);
  expect(place([primary, wide])).toEqual(onWide);
  expect(place([primary], 0)).toEqual({ offscreen: true });
});
