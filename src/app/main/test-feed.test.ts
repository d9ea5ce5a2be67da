import type { Session } from 'electron';
import { expect, test } from 'vitest';
import { UPDATE_FEED } from '../../shared/addresses';
import { guardFeedSession, testFeed } from './test-feed';

const hooks = { enabled: true, uploadsAllowed: false, feedOnly: true };
const { origin, host } = new URL(UPDATE_FEED);

test.each([
  [`${origin}/veldane/`, 'staging/beta-3/', `${origin}/staging/beta-3/veldane/`],
  [`${origin}/veldane/`, undefined, `${origin}/veldane/`],
  [`${origin}/a/b/`, undefined, undefined],
  [`https://${host}:8443/veldane/`, undefined, undefined],
  [`http://${host}/veldane/`, undefined, undefined],
  ['https://other.example/veldane/', undefined, undefined],
])('%s with prefix %s is tried out at %s', (feed, feedPrefix, tried) => {
  expect(testFeed(feed, { ...hooks, feedPrefix })).toBe(tried);
});

test('only the feed is reached, and the first refusal is told', () => {
  type Listener = (request: { url: string }, answer: (decision: { cancel: boolean }) => void) => void;
  const listeners: Listener[] = [];
  const session = { webRequest: { onBeforeRequest: (listener: Listener) => listeners.push(listener) } };
  const warnings: string[] = [];
  guardFeedSession(hooks, session as unknown as Session, message => void warnings.push(message));

  const cancelled: boolean[] = [];
  for (const url of [`${origin}/veldane/latest.yml`, 'https://a.example/', 'https://b.example/']) {
    listeners[0]({ url }, ({ cancel }) => void cancelled.push(cancel));
  }
  expect(cancelled).toEqual([false, true, true]);
  expect(warnings).toEqual([expect.stringMatching(/a request was cancelled\. \(first: a\.example\)$/)]);
});
