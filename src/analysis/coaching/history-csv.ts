// The match history as a CSV table, one match a line.
import { inTurns } from '../../shared/in-turns';
import { PLAYLISTS } from '../match/playlists';
import { type CsvColumn, csvCell } from '../reports/csv/csv-text';
import { PARTS } from './card/card-parts';
import type { CardParts, HistoryRow } from './history-row';

type Column = CsvColumn<HistoryRow>;

const MATCH_COLUMNS: Column[] = [
  ['replay_id', row => row.id],
  ['match_id', row => row.guid],
  ['played_at', row => isoTime(row.at)],
  ['playlist_id', row => row.pl],
  ['playlist', row => PLAYLISTS.get(row.pl ?? 0)?.name],
  ['mode', row => row.mode],
  ['ranked', row => row.ranked],
  ['standard_arena', row => row.std],
  ['result', row => row.res],
  ['live_seconds', row => row.live],
  ['match_seconds', row => row.dur],
  ['season', row => row.season],
  ['engine', row => row.engine],
  ['card_version', row => row.card],
  ['trusted_tier', row => row.tier?.major],
  ['trusted_tier_season', row => row.tier?.season],
  ['trusted_tier_playlist', row => row.tier?.pl],
];

/** Lines end as spreadsheets on Windows expect it, the last one not at all. */
export async function historyCsv(rows: readonly HistoryRow[]): Promise<string> {
  const columns = columnsOf(rows);
  const lines = [columns.map(([header]) => csvCell(header)).join(';')];
  for await (const row of inTurns(rows)) lines.push(columns.map(([, cell]) => csvCell(cell(row))).join(';'));
  return lines.join('\r\n');
}

/** Statistics, mechanics and lobbies as wide as any of the rows needs them. */
function columnsOf(rows: readonly HistoryRow[]): Column[] {
  const stats = sortedKeys(rows.map(({ me }) => me.stats));
  const mechanics = sortedKeys(rows.map(({ mech }) => mech ?? {}));
  const lobbySize = rows.reduce((most, { lobby }) => Math.max(most, lobby.length), 0);
  const lobby = Array.from({ length: lobbySize }, (_, slot): Column[] => [
    [`lobby${slot + 1}_team`, row => row.lobby[slot]?.team],
    ...partColumns(`lobby${slot + 1}`, row => row.lobby[slot]?.parts),
  ]);
  return [
    ...MATCH_COLUMNS,
    ...partColumns('me', row => row.me.parts),
    ...stats.map((key): Column => [key, row => row.me.stats[key]]),
    ...mechanics.flatMap(id =>
      ['attempts', 'impact', 'no_impact', 'failed'].map(
        (count, index): Column => [`mech_${id}_${count}`, row => row.mech?.[id]?.[index]],
      ),
    ),
    ...lobby.flat(),
  ];
}

function partColumns(who: string, partsOf: (row: HistoryRow) => CardParts | undefined): Column[] {
  return PARTS.map(({ id }, index) => [`${who}_${id}`, row => partsOf(row)?.[index]]);
}

function sortedKeys(records: readonly object[]): string[] {
  return [...new Set(records.flatMap(Object.keys))].sort();
}

/** Null for a time that no calendar has: a damaged row must not cost the player the whole table. */
function isoTime(ms: number): string | null {
  const date = new Date(ms);
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}
