// Lists of folders, in which letter case makes no other folder.

export function isSameFolder(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}

export function includesFolder(folders: readonly string[], folder: string): boolean {
  return folders.some(other => isSameFolder(other, folder));
}

/** Of folders named twice, the first counts. */
export function distinctFolders(folders: readonly string[]): string[] {
  return folders.filter((folder, index) => folder && !includesFolder(folders.slice(0, index), folder));
}

/** The same text for the same folders in any order. */
export function folderSet(folders: readonly string[]): string {
  return folders
    .map(folder => folder.toLowerCase())
    .sort()
    .join('|');
}
