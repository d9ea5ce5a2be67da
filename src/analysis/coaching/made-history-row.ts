// A row of the match history made by hand, for tests.
import type { HistoryRow } from './history-row';

export function madeHistoryRow(id: string, change: Partial<HistoryRow> = {}): HistoryRow {
  return {
    v: 2,
    id,
    guid: '0123456789ABCDEF0123456789ABCDEF',
    at: 1_700_000_000_000,
    pl: 11,
    mode: 2,
    ranked: true,
    std: true,
    res: 'win',
    live: 301.5,
    dur: 300,
    season: 30,
    engine: '17.6',
    card: 2,
    me: { parts: Array(19).fill(0.5), stats: { 'core.goals': 1 } },
    lobby: [{ team: 'opp', parts: Array(19).fill(null) }],
    mech: { P1: [3, 1, 1, 1] },
    tier: { major: 'gold', season: 30, pl: 11 },
    ...change,
  };
}
