// What one app writes about the game, and what the other makes of it.
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { madeFolder } from '../shared/made-folder';
import { PhaseFeed, type PhaseReading, readingOf } from './phase-feed';
import { overlaySwitch } from './phase-record';
import { LivePhaseWriter } from './phase-writer';

const NOW = 1_800_000_000_000;
const logged: string[] = [];
const log = (line: string) => void logged.push(line);
let storeDir: string;
let writer: LivePhaseWriter;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW, toFake: ['Date', 'setInterval', 'clearInterval'] });
  logged.length = 0;
  storeDir = madeFolder();
  writer = new LivePhaseWriter(storeDir, log);
});
afterEach(() => {
  writer.socketClosed();
  vi.useRealTimers();
});

const written = () => JSON.parse(readFileSync(writer.file, 'utf8'));

test('the record is kept while the overlay is wanted, once for a batch of events and every 5 s', () => {
  writer.socketConnected();
  writer.event('RoundStarted');
  writer.flush();
  expect(existsSync(writer.file)).toBe(false);

  writer.setEnabled(true);
  expect(written()).toEqual({ v: 2, phase: 'live', since: NOW, beat: NOW, seq: 1, mm: false });
  for (const event of ['GoalScored', 'GoalReplayStart', 'CountdownBegin']) writer.event(event);
  expect(written().phase).toBe('live');
  writer.flush();
  writer.flush();
  expect(written()).toMatchObject({ phase: 'countdown', seq: 2 });
  vi.advanceTimersByTime(5000);
  expect(written()).toMatchObject({ phase: 'countdown', since: NOW, beat: NOW + 5000, seq: 3 });

  writer.socketClosed();
  vi.advanceTimersByTime(60_000);
  expect(written()).toMatchObject({ phase: 'offline', seq: 4 });
  writer.setEnabled(false);
  expect(existsSync(writer.file)).toBe(false);
});

test('a store that refuses the record is told of once', () => {
  rmSync(storeDir, { recursive: true });
  writer.setEnabled(true);
  writer.socketConnected();
  vi.advanceTimersByTime(60_000);
  expect(logged).toEqual([
    "Match recording: couldn't update live-phase.json for the overlay (ENOENT); recording goes on.",
  ]);
  mkdirSync(storeDir);
});

test('the other app hears each change once, and notices when the writer has died', () => {
  const readings: PhaseReading[] = [];
  const feed = new PhaseFeed({ storeDir, game: () => 'running', log });
  feed.onChange(reading => void readings.push(reading));
  writer.setEnabled(true);
  writer.socketConnected();
  feed.start();
  writer.event('MatchCreated');
  writer.flush();
  vi.advanceTimersByTime(20_000);
  writeFileSync(writer.file, JSON.stringify({ ...written(), beat: Date.now() - 15_001 }));
  feed.check();
  feed.stop();
  expect(readings.map(({ phase }) => phase)).toEqual(['unknown', 'pre-match', 'stale']);
  expect(logged).toEqual([]);
});

const record = (changes = {}) =>
  JSON.stringify({ v: 2, phase: 'pre-match', since: 5, beat: NOW, seq: 1, mm: true, ...changes });

test.each<[string | undefined, PhaseReading]>([
  [record(), { phase: 'pre-match', since: 5, isMatchmadeLoading: true }],
  [record({ phase: 'countdown' }), { phase: 'countdown', since: 5 }],
  [record({ v: 1, mm: undefined }), { phase: 'pre-match', since: 5 }],
  [record({ mm: undefined }), { phase: 'unknown', since: 0 }],
  [record({ phase: 'stale' }), { phase: 'unknown', since: 0 }],
  [record({ beat: NOW - 15_001 }), { phase: 'stale', since: 5 }],
  [record({ beat: NOW + 2001 }), { phase: 'stale', since: 5 }],
  [record({ more: 'x'.repeat(1024) }), { phase: 'unknown', since: 0 }],
  [undefined, { phase: 'stale', since: 0, missing: true }],
])('the record %s reads as %j', (text, reading) => {
  expect(readingOf(text, NOW, 'running')).toEqual(reading);
  expect(readingOf(text, NOW, 'not-running')).toEqual({ phase: 'offline', since: 0 });
});

test.each([
  ['{"enabled":true,"corner":"top-left"}', true],
  ['{"enabled":1}', false],
  ['[', false],
  [`{"enabled":true,"more":"${'x'.repeat(1024)}"}`, false],
])('the overlay is wanted after %s: %s', (text, isWanted) => {
  expect(overlaySwitch(storeDir).read().enabled).toBe(false);
  writeFileSync(join(storeDir, 'overlay.json'), text);
  expect(overlaySwitch(storeDir).read().enabled).toBe(isWanted);
});
