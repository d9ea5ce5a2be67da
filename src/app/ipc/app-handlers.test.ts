import { expect, test } from 'vitest';
import { LINKS } from '../../shared/addresses';
import { createAppIpcHandlers } from './app-handlers';

function handlers() {
  const copied: string[] = [];
  const opened: string[] = [];
  let reports = 0;
  const table = createAppIpcHandlers({
    about: () => ({ line: 'Veldane 1.0.0' }),
    diagnostics: () => `report ${++reports}`,
    copyText: async text => void copied.push(text),
    openExternal: async url => void opened.push(url),
  });
  return { table, copied, opened };
}

test('exactly the diagnostics shown last are copied', async () => {
  const { table, copied } = handlers();
  expect(await table['app:copy-diagnostics'](undefined)).toBe(false);
  await table['app:diagnostics-preview'](undefined);
  await table['app:diagnostics-preview'](undefined);
  expect(await table['app:copy-diagnostics'](undefined)).toBe(true);
  expect(copied).toEqual(['report 2']);
});

test('a page can put nothing of its own into the diagnostics', async () => {
  const { table } = handlers();
  await expect(table['app:diagnostics-preview']('more')).rejects.toThrow('Unexpected argument');
  await expect(table['app:copy-diagnostics']('more')).rejects.toThrow('Unexpected argument');
});

test('only pages that the app knows are opened', async () => {
  const { table, opened } = handlers();
  await table['app:open-external'](LINKS.download);
  await expect(table['app:open-external']('https://evil.example/')).rejects.toThrow(
    "That link can't be opened from the app",
  );
  expect(opened).toEqual([LINKS.download]);
});
