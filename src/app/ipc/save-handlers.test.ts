import { beforeEach, expect, test, vi } from 'vitest';
import { libraryIn } from '../../analysis/library/made-library';
import { madeFolder } from '../../shared/made-folder';
import { createSaveIpcHandlers } from './save-handlers';

const saveCsv = vi.fn();
let handlers: ReturnType<typeof createSaveIpcHandlers>;
beforeEach(() => {
  const analysis = { library: libraryIn(madeFolder()), now: () => 0 };
  handlers = createSaveIpcHandlers({ analysis, saveCsv, exportAll: vi.fn() });
});
const scope = { matchId: 'gone' };

test.each([
  ['analysis:stat-tab', { tab: 'toString', scope }, 'Invalid tab'],
  ['analysis:stat-tab', { tab: 'core', scope: { ...scope, filter: {} } }, 'Invalid scope'],
  ['analysis:export-csv', { kind: 'all', scope }, 'Invalid export'],
] as const)('%s refuses %j', async (channel, payload, refusal) => {
  await expect(async () => handlers[channel](payload)).rejects.toThrow(refusal);
});

test('where there is nothing to save, nobody is asked where', async () => {
  const answer = await handlers['analysis:export-csv']({ kind: 'players', scope });
  expect(answer).toEqual({ saved: false, reason: 'empty' });
  expect(saveCsv).not.toHaveBeenCalled();
});
