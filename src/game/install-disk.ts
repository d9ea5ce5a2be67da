// What the search for the game's installs asks of a disk. A question that fails counts as answered with nothing.
import { readdir, stat } from 'node:fs/promises';
import { openPatiently } from '../shared/while-in-use';

export interface InstallDisk {
  isFile(path: string): Promise<boolean>;
  isFolder(path: string): Promise<boolean>;
  names(folder: string): Promise<string[]>;
  /** The text at the start of a file. */
  head(path: string, maxBytes: number): Promise<string>;
}

export const realInstallDisk: InstallDisk = {
  isFile: path =>
    stat(path).then(
      found => found.isFile(),
      () => false,
    ),
  isFolder: path =>
    stat(path).then(
      found => found.isDirectory(),
      () => false,
    ),
  names: folder => readdir(folder).catch(() => []),
  async head(path, maxBytes) {
    // Opening a pipe would wait for its writer.
    if (!(await this.isFile(path))) return '';
    const file = await openPatiently(path).catch(() => undefined);
    try {
      const read = await file?.read(Buffer.alloc(maxBytes), 0, maxBytes, 0);
      return read?.buffer.toString('utf8', 0, read.bytesRead) ?? '';
    } catch {
      return '';
    } finally {
      await file?.close();
    }
  },
};
