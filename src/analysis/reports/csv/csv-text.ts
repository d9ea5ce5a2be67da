// Writes tables as CSV text that spreadsheets open without running anything in it.
import { roundTo } from '../../../shared/round';

export type CsvValue = string | number | boolean | null | undefined;

/** One column of a table: its header, and what a row has there. */
export type CsvColumn<Row> = readonly [header: string, value: (row: Row) => CsvValue];

const DECIMALS = 4;
/** What makes a spreadsheet take a text for a formula. */
const FORMULA_START = /^[=+\-@\t\r]/;

export function csvCell(value: CsvValue): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'number') return String(roundTo(value, DECIMALS));
  const plain = String(value);
  const text = FORMULA_START.test(plain) ? `'${plain}` : plain;
  return /[;,"\t\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export function csvLine(cells: readonly CsvValue[]): string {
  return `${cells.map(csvCell).join(';')}\n`;
}
