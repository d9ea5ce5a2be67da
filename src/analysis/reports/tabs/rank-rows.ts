// Sets what players of other ranks average beside the player's own numbers.
import { modeText } from '../../../shared/wording';
import type { MatchAnalysis } from '../../match/match-analysis';
import { benchmarkCell } from '../benchmarks';
import { comparableRank, type RankBase, type RankBaseFor } from '../rank-base';
import { TAB_TABLES } from './tab-columns';
import type { TabData, TabRow, TabTable } from './tab-data';

/** Adds the ranks' rows to a tab's tables of players. */
export async function addRankRows(
  data: TabData,
  games: readonly MatchAnalysis[],
  rankBaseFor: RankBaseFor,
): Promise<TabData> {
  const comparable = new Set(TAB_TABLES[data.tab]?.flatMap(({ of, id }) => (of === 'players' ? id : [])));
  if (comparable.size === 0) return data;
  const comparison = await comparableRank(games, rankBaseFor);
  const { rankBase } = comparison;
  if (!rankBase) return { ...data, ...comparison };
  const tables = data.tables.map(table =>
    comparable.has(table.id) ? { ...table, rows: [...table.rows, ...rankRows(table, rankBase)] } : table,
  );
  const rankNote = 'No rank to compare with yet: set your rank for this mode.';
  return { ...data, tables, rankBase, ...(rankBase.rank === null && { rankNote }) };
}

function rankRows({ columns }: TabTable, { targets, teamSize, unvalidatedMode }: RankBase): TabRow[] {
  return targets.map(rank => {
    const cells = columns.map(({ key }) => benchmarkCell(teamSize, rank, key));
    return {
      kind: 'rank',
      id: `rank-${rank}`,
      label: `${cells[0].label} (ballchasing, ${modeText(teamSize)})`,
      values: cells.map(({ value }) => value),
      valueNotes: cells.map(({ reason }) => reason ?? null),
      valueApprox: cells.map(({ approximate }) => approximate ?? false),
      ...(unvalidatedMode && { unvalidatedMode }),
    };
  });
}
