// The columns of the statistics tables: their heads, and how a value in them is written.
import type { TabColumn } from '../../analysis/reports/tabs/tab-columns';
import type { FieldKey } from '../../analysis/stats/stat-fields';
import { percent } from '../../shared/wording';
import { COLUMN_HELP } from './column-help';
import { settingText } from './settings-check';

export interface StatColumnView {
  key: string;
  label: string;
  unit: string;
  help: string;
}

/** One player of a match has it, and gets a star; over many games it is a share. */
export const MVP_KEY: FieldKey = 'core.mvp';
const DISTANCE_KEY: FieldKey = 'movement.totalDistance';
const UU_PER_KM = 100_000;

/** Stands for a value that is missing. */
const NOTHING = '-';

export function statColumnView(column: TabColumn, ofManyGames: boolean): StatColumnView {
  const { key, label } = column;
  return { key, label, unit: tabColumnUnit(column, ofManyGames), help: columnHelp(column) };
}

function tabColumnUnit({ key, unitLabel }: TabColumn, ofManyGames: boolean): string {
  if (key === MVP_KEY) return ofManyGames ? '% of games' : '';
  return key === DISTANCE_KEY ? 'km' : unitLabel;
}

function columnHelp({ estimated, key, label }: TabColumn): string {
  const help = COLUMN_HELP[key as FieldKey] ?? label;
  return estimated ? `${help} Estimated from the replay's ball touches, so treat it as approximate.` : help;
}

export function formatTabValue(
  { key, quantity }: Pick<TabColumn, 'key' | 'quantity'>,
  value: number | null,
  ofManyGames: boolean,
): string {
  if (value === null || !Number.isFinite(value)) return NOTHING;
  if (key === MVP_KEY) return ofManyGames ? percent(value) : value >= 1 ? '★' : '';
  if (key === DISTANCE_KEY) return (value / UU_PER_KM).toFixed(1);
  const size = Math.abs(value);
  switch (quantity) {
    case 'setting':
      return settingText(value);
    case 'fraction':
      return ofManyGames ? `${(value * 100).toFixed(1)}%` : percent(value);
    case 'ratio':
      return value.toFixed(2);
    case 'count':
    case 'points':
      if (ofManyGames) return value.toFixed(size < 10 ? 2 : 1);
      return Number.isInteger(value) ? String(value) : value.toFixed(1);
    case 'time':
      return size < 10 ? value.toFixed(1) : String(Math.round(value));
    default:
      return ofManyGames && size < 100 ? value.toFixed(1) : String(Math.round(value));
  }
}
