// A test launch that tries out updates reaches the update feed and nothing else.
import type { Session } from 'electron';
import { UPDATE_FEED } from '../../shared/addresses';
import type { LaunchHooks } from './launch-hooks';

const FEED_HOST = new URL(UPDATE_FEED).host;
const FEED_PATH = /^\/[a-z][a-z-]{0,31}\/$/;

export function feedOnlyAllows(address: string): boolean {
  const url = parse(address);
  return url?.protocol === 'https:' && url.host === FEED_HOST && !url.port && !url.username && !url.password;
}

/** The feed that the launch uses in place of the players' one, such as "https://host/staging/beta-3/veldane/". */
export function testFeed(feed: string, { feedOnly, feedPrefix = '' }: LaunchHooks): string | undefined {
  if (!feedOnly || !feedOnlyAllows(feed)) return undefined;
  const { pathname } = new URL(feed);
  return FEED_PATH.test(pathname) ? `https://${FEED_HOST}/${feedPrefix}${pathname.slice(1)}` : undefined;
}

/** Cancels every other request of the session that updates are loaded through, and says so once. */
export function guardFeedSession(
  hooks: LaunchHooks,
  session: Pick<Session, 'webRequest'>,
  warn: (message: string) => void,
): void {
  if (!hooks.feedOnly) return;
  let warned = false;
  session.webRequest.onBeforeRequest(({ url }, answer) => {
    const cancel = !feedOnlyAllows(url);
    if (cancel && !warned) {
      const host = parse(url)?.host;
      warn(
        `A feed-only test launch (QMT_TEST_FEED_ONLY) reaches ${FEED_HOST} only: a request was cancelled.${host ? ` (first: ${host})` : ''}`,
      );
    }
    warned ||= cancel;
    answer({ cancel });
  });
}

function parse(address: string): URL | undefined {
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
}
