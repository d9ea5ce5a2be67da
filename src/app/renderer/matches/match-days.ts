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
  const date = new Date(`${key}T00:00`);
  if (Number.isNaN(date.getTime())) return key;
  const full = `${WEEKDAYS[date.getDay()]} ${shortDay(key, now)}`;
  const daysAgo = [0, 1].find(days =>
    isDay(date, new Date(now.getFullYear(), now.getMonth(), now.getDate() - days)),
  );
  return daysAgo === undefined ? full : `${daysAgo === 0 ? 'Today' : 'Yesterday'}, ${full}`;
}

/** "30 Dec", with the year when it isn't this one. */
export function shortDay(key: string, now: Date): string {
  const [year, month, day] = key.split('-').map(Number);
  if (!year || !month || !day) return key;
  const text = `${day} ${MONTHS[month - 1]}`;
  return year === now.getFullYear() ? text : `${text} ${year}`;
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
