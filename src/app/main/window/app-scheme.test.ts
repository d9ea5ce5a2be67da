import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { appFileFor } from './app-scheme';

vi.mock('electron', () => ({ protocol: {} }));

test.each([
  ['app://bundle/index.html?x=1#top', 'index.html', 'text/html; charset=utf-8'],
  ['app://bundle/page.JS', 'page.JS', 'text/javascript; charset=utf-8'],
  ['app://bundle/my%20styles.css', 'my styles.css', 'text/css; charset=utf-8'],
])('%s is served', (address, name, type) => {
  expect(appFileFor(address, '/app')).toEqual({ file: join('/app', name), type });
});

test.each([
  'app://bundle/',
  'app://bundle/sub/index.html',
  'app://bundle/%2e%2e%2findex.html',
  'app://bundle/..%5cindex.html',
  'app://bundle/c%3aindex.html',
  'app://bundle/.hidden.html',
  'app://bundle/%ff.html',
  'app://bundle/main.cjs',
  'app://bundle/icon.ico',
  'app://other/index.html',
  'file:///app/index.html',
  'no address',
])('%s is not', address => {
  expect(appFileFor(address, '/app')).toBeUndefined();
});
