// What the Replay folder setting says of the folders that replays are read from.
import { counted } from '../../../shared/wording';
import type { UploaderState } from '../../../uploader/uploader-state';

export interface WatchedFolders {
  title: string;
  rows: { folder: string; count: string }[];
  hint?: string;
}

export function watchedFolders(
  state: Pick<UploaderState, 'replayDirs' | 'replayDirAuto' | 'replayFolders'>,
): WatchedFolders | undefined {
  const { replayDirAuto, replayDirs: folders, replayFolders } = state;
  const counts = folders.map(folder => replayFolders.find(counted => counted.folder === folder)?.replays);
  if (folders.length === 0) return undefined;
  if (folders.length === 1 && counts[0] === null) {
    const title = replayDirAuto
      ? "This folder isn't there yet: Rocket League makes it when you save your first replay. If your replays are somewhere else, use Change folder."
      : "The folder you chose isn't there. Use Change folder to choose where Rocket League saves your replays.";
    return { title, rows: [] };
  }

  const there = counts.filter(count => count !== null);
  const isEmpty = there.length > 0 && there.every(count => count === 0);
  const hint = isEmpty
    ? 'Rocket League only writes a replay when you save it after a match (or with an auto-save plugin).'
    : undefined;
  // The setting names a single folder already.
  if (folders.length === 1) return { title: `Watching this folder: ${countText(counts[0])}`, rows: [], hint };
  const rows = folders.map((folder, index) => ({ folder, count: countText(counts[index]) }));
  return { title: `Watching ${folders.length} folders:`, rows, hint };
}

/** Undefined before the folder was counted, null when it isn't there. */
function countText(replays: number | null | undefined): string {
  if (replays === undefined) return 'counting…';
  if (replays === null) return 'not there';
  if (replays === 0) return 'no replays yet';
  return counted(replays, 'replay');
}
