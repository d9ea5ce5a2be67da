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
  let listener: Listener = () => {};
  const session = { webRequest: { onBeforeRequest: (added: Listener) => void (listener = added) } };
  const warnings: string[] = [];
  guardFeedSession(hooks, session as unknown as Session, message => void warnings.push(message));

  const cancelled = [`${origin}/veldane/latest.yml`, 'https://a.example/', 'https://b.example/'].filter(
    url => {
      let cancel = false;
      listener({ url }, decision => void ({ cancel } = decision));
      return cancel;
    },
  );
  expect(cancelled).toEqual(['https://a.example/', 'https://b.example/']);
  expect(warnings).toEqual([expect.stringMatching(/a request was cancelled\. \(first: a\.example\)$/)]);
});
