// The address space of the app's own pages: app://bundle/index.html is the file index.html of the app folder.
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { type Protocol, protocol } from 'electron';

const APP_SCHEME = 'app';
const APP_HOST = 'bundle';
/** The main page, and the only address from which requests are answered. */
export const PAGE_URL = `${APP_SCHEME}://${APP_HOST}/index.html`;
export const OVERLAY_URL = `${APP_SCHEME}://${APP_HOST}/overlay.html`;
export const UPDATING_URL = `${APP_SCHEME}://${APP_HOST}/updating.html`;

const PAGE_TYPES = new Map([
  ['.html', 'text/html; charset=utf-8'],
  ['.js', 'text/javascript; charset=utf-8'],
  ['.css', 'text/css; charset=utf-8'],
]);

/** Must run before Electron is ready. */
export function registerAppScheme(): void {
  protocol.registerSchemesAsPrivileged([
    { scheme: APP_SCHEME, privileges: { standard: true, secure: true } },
  ]);
}

export function serveAppFiles(appFolder: string, partition: Protocol = protocol): void {
  partition.handle(APP_SCHEME, async request => {
    const page = appFileFor(request.url, appFolder);
    const content = page && (await readFile(page.file).catch(() => undefined));
    if (!page || !content) return new Response('Not found', { status: 404 });
    return new Response(new Uint8Array(content), { headers: { 'content-type': page.type } });
  });
}

/** Only plain pages, scripts and style sheets directly in the app folder are served. */
export function appFileFor(address: string, appFolder: string): { file: string; type: string } | undefined {
  const name = nameIn(address);
  if (!name || /[/\\:]|^\./.test(name)) return undefined;
  const type = PAGE_TYPES.get(extname(name).toLowerCase());
  return type ? { file: join(appFolder, name), type } : undefined;
}

function nameIn(address: string): string | undefined {
  try {
    const { protocol: scheme, host, pathname } = new URL(address);
    if (scheme !== `${APP_SCHEME}:` || host !== APP_HOST) return undefined;
    return decodeURIComponent(pathname).replace(/^\/+/, '');
  } catch {
    return undefined;
  }
}
