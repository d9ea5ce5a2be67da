// What the feed offers, and whether an offer is one that the app may follow: a plain installer in the app's own folder
// of the feed.
import type { UpdateCheckResult } from 'electron-updater';
import { isObject } from '../../shared/json';

export type CheckResult =
  /** Nothing newer than what runs. */
  | { kind: 'none' }
  | Offer
  /** The feed has no such channel any more. */
  | { kind: 'withdrawn' }
  | { kind: 'unknown' };

export interface Offer {
  kind: 'offered';
  version: string;
  sha512?: string;
  /** Why the app doesn't follow it. */
  problem?: string;
}

const NO_CHANNEL_FILE = 'ERR_UPDATER_CHANNEL_FILE_NOT_FOUND';

export function checkResultOf(answer: UpdateCheckResult | null, feed: string): CheckResult {
  if (!answer) return { kind: 'unknown' };
  // It comes from the feed as it stands there.
  const info: unknown = answer.updateInfo;
  if (!answer.isUpdateAvailable || !isObject(info) || !isFilled(info.version)) return { kind: 'none' };
  const [sha512] = [...filesOf(info), info].map(file => file.sha512).filter(isFilled);
  return { kind: 'offered', version: info.version, sha512, problem: fileUrlProblem(info, feed) };
}

export function checkErrorOf(error: unknown): CheckResult {
  const isGone = (error as NodeJS.ErrnoException | undefined)?.code === NO_CHANNEL_FILE;
  return { kind: isGone ? 'withdrawn' : 'unknown' };
}

function fileUrlProblem(info: Record<string, unknown>, feed: string): string | undefined {
  if (info.packages != null) return 'it offers a web installer, which this app never uses';
  const addresses = filesOf(info).map(file => file.url);
  if (info.path != null) addresses.push(info.path);
  if (addresses.length === 0) return 'it names no installer';
  const base = new URL(feed);
  base.pathname = base.pathname.replace(/\/?$/, '/');
  return addresses.map(address => addressProblem(address, base)).find(Boolean);
}

function addressProblem(address: unknown, base: URL): string | undefined {
  if (!isFilled(address)) return 'an installer address is missing';
  let url: URL;
  try {
    url = new URL(address, base);
  } catch {
    return 'an installer address is not a valid address';
  }
  if (url.protocol !== 'https:') return 'an installer address is not https';
  if (url.username || url.password) return 'an installer address carries a user name';
  if (url.origin !== base.origin) return 'an installer address is not on the update server';
  if (!url.pathname.startsWith(base.pathname)) {
    return "an installer address is outside this app's update folder";
  }
  return undefined;
}

function filesOf({ files }: Record<string, unknown>): Record<string, unknown>[] {
  return Array.isArray(files) ? files.map(file => (isObject(file) ? file : {})) : [];
}

function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
