import { expect, test } from 'vitest';
import { libraryIn } from '../../analysis/library/made-library';
import { madeGame } from '../../analysis/reports/made-games';
import { madeFolder } from '../../shared/made-folder';
import { DEFAULT_FILTER } from '../views/filter';
import type { StatTabId } from '../views/stat-tab';
import { statTab } from './stat-tab';

test.each<[StatTabId, matchId: string | undefined, says: string]>([
  ['core', 'gone', 'This match is no longer in your replay folder.'],
  ['csv-export', 'gone', 'This match is no longer in your replay folder.'],
  ['csv-export', 'm1', "Save this match's stats as CSV files"],
  ['csv-export', undefined, 'Save the stats of every game matching the filter'],
  ['replay-viewer', 'm1', 'Open a match (Matches tab) to watch it in 3D.'],
  ['camera-settings', 'm1', 'Cars: '],
])('the tab %s of match %s says: %s', async (tab, matchId, says) => {
  const library = libraryIn(madeFolder());
  library.games.hold(Object.assign(madeGame({ id: 'm1' }), { teams: [] }), 'engine');
  const scope = matchId === undefined ? { filter: DEFAULT_FILTER } : { matchId };
  const { message, notes } = await statTab({ library, now: () => 0 }, tab, scope);
  expect([message, ...notes].join()).toContain(says);
});
