// The match list by days, each with what was won and lost in it.
import { MONTHS, WEEKDAYS } from '../../../shared/wording';
import type { MatchRow } from '../../answers/match-list';

export interface MatchDay {
  label: string;
  wins: number;
  losses: number;
  rows: MatchRow[];
}

/** Days count all matches that pass, also those that the list doesn't show yet. */
export function groupByDay(shown: readonly MatchRow[], passing: readonly MatchRow[], now: Date): MatchDay[] {
  const counts = new Map<string, { W: number; L: number; '?': number }>();
  for (const row of passing) {
    const count = counts.get(dayKey(row)) ?? { W: 0, L: 0, '?': 0 };
    count[row.result]++;
    counts.set(dayKey(row), count);
  }
  const days: MatchDay[] = [];
  let current = '';
  for (const row of shown) {
    const key = dayKey(row);
    if (key !== current) {
      const { W: wins, L: losses } = counts.get(key)!;
      days.push({ label: dayLabel(key, now), wins, losses, rows: [] });
      current = key;
    }
    days[days.length - 1].rows.push(row);
  }
  return days;
}

/** "Today, Wed 30 Dec" of "2026-12-30". */
export function dayLabel(key: string, now: Date): string {
  const [year, month, day] = key.split('-').map(Number);
  if (!year || !month || !day) return key;
  const date = new Date(year, month - 1, day);
  const text = `${WEEKDAYS[date.getDay()]} ${day} ${MONTHS[month - 1]}`;
  const full = year === now.getFullYear() ? text : `${text} ${year}`;
  const daysAgo = [0, 1].find(days =>
    isDay(date, new Date(now.getFullYear(), now.getMonth(), now.getDate() - days)),
  );
  return daysAgo === undefined ? full : `${daysAgo === 0 ? 'Today' : 'Yesterday'}, ${full}`;
}

function isDay(a: Date, b: Date): boolean {
  return a.toDateString() === b.toDateString();
}

export function dayKey({ when }: Pick<MatchRow, 'when'>): string {
  return when.slice(0, 10);
}

/** Such as "18:12". */
export function timeOfDay({ when }: Pick<MatchRow, 'when'>): string {
  return when.slice(11, 16);
}
