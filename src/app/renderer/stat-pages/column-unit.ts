// The unit beside a column's name, where the name doesn't say it already.
import type { StatColumnView } from '../../answers/stat-columns';

/** A number of goals needs none. */
const PLAIN = ['count', 'points'];

export function columnUnit({ label, unit }: Pick<StatColumnView, 'label' | 'unit'>): string {
  // A lone "s" under a name would read as its plural.
  if (unit === 's') return 'seconds';
  const [name, ...more] = unit.split(' ');
  const words = label.toLowerCase().split(/[ ()]+/);
  const isSaid =
    words.includes(name) ||
    (name === 'boost' && words.includes('amount')) ||
    (name.endsWith('/min') && label.includes('per minute'));
  return PLAIN.includes(name) || isSaid ? more.join(' ').replace(/[()]/g, '') : unit;
}
