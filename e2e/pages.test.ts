import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { AREA_NAMES, STAT_PAGES } from '../src/app/renderer/shell/page-list';
import { type OpenApp, openApp } from './open-app';

let app: OpenApp;
const errors: string[] = [];

beforeAll(async () => {
  app = await openApp();
  app.page.on('pageerror', error => errors.push(error.message));
});
afterAll(() => app.close());
beforeEach(async () => {
  errors.length = 0;
  await app.page.reload();
});

const shown = () =>
  app.page.locator('.view:visible').evaluateAll(views => views.map(view => view.id.replace('view-', '')));

test('every element that a part of the page asks for is in the markup', async () => {
  // The last part of the page has been set up, and none before it has stopped the start.
  await app.page.locator('#help-text p').first().waitFor({ state: 'attached' });
  expect(errors).toEqual([]);
});

test('the sidebar leads to every page, and marks the one that is shown', async () => {
  expect(await shown()).toEqual(['coaching']);
  const buttons = await app.page
    .locator('[data-tab]')
    .evaluateAll(items => items.map(item => [item.id.replace('tab-', ''), item.getAttribute('title')]));
  expect(Object.fromEntries(buttons)).toEqual(AREA_NAMES);
  for (const tab of await app.page.locator('[data-tab]:visible').all()) {
    await tab.click();
    expect(await shown()).toEqual([await tab.getAttribute('data-tab')]);
    expect(await app.page.locator('[data-tab][aria-current]').count()).toBe(1);
    expect(await tab.getAttribute('aria-current')).not.toBeNull();
  }
});

test('Stats opens its own list of pages', async () => {
  const list = app.page.locator('#stat-subnav');
  expect(await list.isVisible()).toBe(false);
  await app.page.click('#tab-stats');
  expect(await list.getByRole('button').allInnerTexts()).toEqual(STAT_PAGES.map(page => page.title));
  await list.getByText('Boost').click();
  expect(await list.locator('[aria-current=page]').innerText()).toBe('Boost');
});

test('the sidebar folds by key and by the width of the window', async () => {
  const folded = () => app.page.locator('#app.collapsed').count();
  const fold = () => app.page.keyboard.press('[');
  const resize = async (width: number) => {
    await app.page.setViewportSize({ width, height: 820 });
    // The page hears of its new width when it draws.
    await app.page.evaluate(
      () => new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))),
    );
  };
  expect(await folded()).toBe(0);
  await fold();
  expect(await folded()).toBe(1);
  await resize(850);
  expect(await folded()).toBe(1);
  await fold();
  expect(await folded()).toBe(0);
  await resize(1180);
  expect(await folded()).toBe(0);
  // What the player chose for another width is forgotten.
  await resize(850);
  expect(await folded()).toBe(1);
  await resize(1180);
});

test('diagnostics are shown before they are copied', async () => {
  await app.page.click('#tab-app-data');
  await app.page.getByRole('button', { name: 'Copy diagnostics', expanded: false }).click();
  await app.page.getByRole('region', { name: 'Diagnostics' }).getByText('Veldane diagnostics').waitFor();
  await app.page.getByRole('button', { name: 'Copy diagnostics', expanded: true }).waitFor();
  await app.page.click('#diagnostics-copy');
  await app.page.getByText('Copied. Paste it in your #bug-reports post.').waitFor();
});
