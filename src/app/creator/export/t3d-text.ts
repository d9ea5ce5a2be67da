// How UDK writes numbers, texts and blocks.
import { roundTo } from '../../../shared/round';
import type { Point } from './solids';

export const EOL = '\r\n';

/** Each line with its end. */
export function textOf(lines: readonly string[]): string {
  return lines.map(line => `${line}${EOL}`).join('');
}

export function indented(columns: number, lines: readonly string[]): string[] {
  const indent = ' '.repeat(columns);
  return lines.map(line => `${indent}${line}`);
}

export function quoted(text: string): string {
  return `"${text.replace(/[\\"]/g, '\\$&')}"`;
}

/** Such as "+00128.000000,-03200.000000,+00000.000000". */
export function vector(point: Point): string {
  return point.map(polyNumber).join(',');
}

function polyNumber(value: number): string {
  const digits = Math.abs(value).toFixed(6);
  const sign = value < 0 && Number(digits) > 0 ? '-' : '+';
  return `${sign}${digits.padStart(12, '0')}`;
}

/** To six decimals, but no longer than it must be, such as "-3600.25". */
export function plainNumber(value: number): string {
  return String(Number(value.toFixed(6)));
}

/** UDK divides a turn into 65536 parts. */
export function rotatorUnits(degrees: number): number {
  return roundTo((degrees * 65536) / 360, 0);
}
