// The texts of Check moments that depend on more than one answer.
import { counted, dayText, timeOfDayText } from '../../../shared/wording';
import type { ReviewView } from '../../review/review-view';

export interface ReviewBadge {
  hidden: boolean;
  count: string;
  attention: boolean;
  title: string;
}

/** The page's entry in the sidebar. */
export function reviewBadge({ open, problems, sets }: ReviewView): ReviewBadge {
  const attention = problems.length > 0;
  const moments = `${counted(open, 'moment')} to check`;
  const title = attention ? "some review files couldn't be read" : open > 0 ? moments : '';
  return {
    hidden: sets.length === 0 && !attention,
    count: open > 0 ? String(open) : '',
    attention,
    title: ['Check moments', title].filter(Boolean).join(': '),
  };
}

/** Cuts a text where it names a player, the longest name first. */
export function nameParts(text: string, names: readonly string[]): { text: string; isName: boolean }[] {
  const known = [...new Set(names)].filter(Boolean).sort((a, b) => b.length - a.length);
  const parts: { text: string; isName: boolean }[] = [];
  let plain = '';
  for (let at = 0; at < text.length; ) {
    const name = known.find(candidate => text.startsWith(candidate, at));
    if (name) {
      if (plain) parts.push({ text: plain, isName: false });
      parts.push({ text: name, isName: true });
      plain = '';
    } else {
      plain += text[at];
    }
    at += name?.length ?? 1;
  }
  return plain ? [...parts, { text: plain, isName: false }] : parts;
}

/** "Saved 18:44" on the same day, else with the date. */
export function savedWhen(at: string, now: Date): string {
  const time = new Date(at);
  if (Number.isNaN(time.getTime())) return 'Saved';
  const isToday = time.toDateString() === now.toDateString();
  return `Saved ${isToday ? timeOfDayText(time.getTime()) : dayText(time.getTime())}`;
}
