// The maps that Steam has downloaded for the player from the game's Workshop: one folder each, named by a number.
import type { Dirent } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';

export interface WorkshopMap {
  id: string;
  fileName: string;
  path: string;
  bytes: number;
  modified: string;
}

const MAX_FOLDERS = 200;

/** Newest first. Folders without exactly one plain map are left out. */
export async function listWorkshop(workshopDir: string): Promise<WorkshopMap[]> {
  const isLink = await lstat(workshopDir).then(
    found => found.isSymbolicLink(),
    () => true,
  );
  const entries = isLink ? [] : await entriesOf(workshopDir);
  const ids = entries
    .filter(entry => entry.isDirectory() && /^\d{1,20}$/.test(entry.name))
    .map(entry => entry.name)
    .sort()
    .slice(0, MAX_FOLDERS);
  const maps = await Promise.all(ids.map(id => mapIn(join(workshopDir, id), id)));
  return maps
    .filter(map => map !== undefined)
    .sort((a, b) => b.modified.localeCompare(a.modified) || a.id.localeCompare(b.id));
}

async function mapIn(folder: string, id: string): Promise<WorkshopMap | undefined> {
  const packages = (await entriesOf(folder)).filter(({ name }) => /\.(?:udk|upk)$/i.test(name));
  if (packages.length !== 1) return undefined;
  const fileName = packages[0].name;
  const path = join(folder, fileName);
  const found = await lstat(path).catch(() => undefined);
  if (!found?.isFile()) return undefined;
  return { id, fileName, path, bytes: found.size, modified: found.mtime.toISOString() };
}

function entriesOf(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => []);
}
