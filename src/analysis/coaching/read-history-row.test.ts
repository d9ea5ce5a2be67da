import { expect, test } from 'vitest';
import { madeHistoryRow } from './made-history-row';
import { validHistoryRow } from './read-history-row';

const PARTS = Array(19).fill(0);
const STATS = { 'core.goals': 1 };

test('a row is read back as it was written, without fields that nobody knows', () => {
  const rows = [
    madeHistoryRow('a'),
    madeHistoryRow('b', { guid: null, pl: null, season: null, mech: null, tier: null }),
  ];
  for (const row of rows)
    expect(validHistoryRow(JSON.parse(JSON.stringify({ ...row, name: 'x' })))).toEqual(row);
});

test.each<Record<string, unknown>>([
  { v: 1 },
  { id: '' },
  { id: 'a'.repeat(129) },
  { guid: 'abcdef0123456789abcdef0123456789' },
  { at: null },
  { at: 9e21 },
  { pl: 1.5 },
  { mode: 5 },
  { ranked: 1 },
  { res: 'draw' },
  { live: -1 },
  { engine: '17' },
  { card: '2' },
  { me: { parts: PARTS.slice(1), stats: STATS } },
  { me: { parts: PARTS, stats: { 'core.goals': null } } },
  { me: { parts: PARTS, stats: [] } },
  { lobby: Array(8).fill({ team: 'opp', parts: PARTS }) },
  { lobby: [{ team: 'me', parts: PARTS }] },
  { mech: undefined },
  { mech: { x1: [0, 0, 0, 0] } },
  { mech: { P1: [1, 0, 0, -1] } },
  { tier: undefined },
  { tier: { major: 'Champion', season: 30, pl: 11 } },
  { tier: { major: 'champion', season: 30, pl: 11, div: 1 } },
])('a row with %j is not a row', change => {
  expect(validHistoryRow({ ...madeHistoryRow('a'), ...change })).toBeNull();
});
