// The daily check against a made-up answer of the web.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchLatestJson } from './latest-version';
import { VersionCheck, type VersionStatus } from './version-check';

const DAY_MS = 24 * 60 * 60_000;
const LATEST = { schema: 1, veldane: '1.2.0-beta.3', uploader: '1.0.0', date: '2026-12-30', more: true };

let answer: () => Response;
let asked: number;
let notes: string[];
let statuses: VersionStatus[];
let check: VersionCheck;

const json = (value: unknown) => () => new Response(JSON.stringify(value));
const latest = (veldane: string) => json({ ...LATEST, veldane });
const failed = (reason: string) =>
  `Couldn't check for a new version of Veldane (${reason}). It will try again tomorrow.`;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('fetch', async () => {
    asked++;
    return answer();
  });
  asked = 0;
  notes = [];
  statuses = [];
  answer = json(LATEST);
  check = new VersionCheck({
    running: '1.0.0-beta.9',
    fetchLatest: fetchLatestJson,
    note: text => void notes.push(text),
    onChanged: status => void statuses.push(status),
  });
  check.start();
});
afterEach(() => {
  check.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a newer version is told once, until it runs or is taken back', async () => {
  await vi.advanceTimersByTimeAsync(9_000);
  expect(asked).toBe(0);
  await vi.advanceTimersByTimeAsync(1_000);
  await vi.waitFor(() => expect(statuses).toEqual([{ update: { version: '1.2.0-beta.3' } }]));
  await vi.advanceTimersByTimeAsync(DAY_MS);
  await vi.waitFor(() => expect(asked).toBe(2));
  answer = () => new Response('', { status: 404 });
  await vi.advanceTimersByTimeAsync(DAY_MS);
  await vi.waitFor(() => expect(notes).toEqual([failed('HTTP 404')]));
  expect(check.current).toEqual({ update: { version: '1.2.0-beta.3' } });
  expect(statuses).toHaveLength(1);
  answer = latest('1.0.0-beta.9');
  await vi.advanceTimersByTimeAsync(DAY_MS);
  await vi.waitFor(() => expect(statuses.slice(1)).toEqual([{}]));
  check.stop();
  await vi.advanceTimersByTimeAsync(DAY_MS);
  expect(asked).toBe(4);
});

test.each<[string, string, () => Response]>([
  ['no JSON', 'SyntaxError', () => new Response('<html>')],
  ['text that is not UTF-8', 'TypeError', () => new Response(Uint8Array.of(0x22, 0xff, 0x22))],
  ['too much', 'too large', () => new Response(' '.repeat(65_537))],
  ['too much, as it says', 'too large', () => new Response('{}', { headers: { 'content-length': '65537' } })],
  ['another schema', 'not a latest.json', json({ ...LATEST, schema: 2 })],
  ['a day that is none', 'not a latest.json', json({ ...LATEST, date: '2026-1-5' })],
  ['no uploader', 'not a latest.json', json({ ...LATEST, uploader: undefined })],
  ['a version without end', 'not a latest.json', latest(`1.0.0-${'a'.repeat(59)}`)],
])('an answer with %s changes nothing', async (_, reason, made) => {
  answer = made;
  await vi.advanceTimersByTimeAsync(10_000);
  await vi.waitFor(() => expect(notes).toEqual([failed(reason)]));
  expect(statuses).toEqual([]);
});

test('a server that never answers is given up', async () => {
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => signal?.throwIfAborted());
  await vi.advanceTimersByTimeAsync(10_000);
  await vi.waitFor(() => expect(notes).toEqual([failed('timed out')]));
});
