// Where replays were looked for while there are none, and what the player can do about it.
import type { UploaderState } from '../../../uploader/uploader-state';
import type { AnalysisStatus } from '../../answers/analysis-status';

export interface ReplayNotice {
  text: string;
  /** Those that the text is about. */
  folders: string[];
  /** Holds replays, unlike the chosen folder. */
  found?: string;
  /** The other app looks after the folder. */
  isElsewhere: boolean;
  /** No replay has ever been read. */
  isNew: boolean;
}

export function replayNotice(
  { analyzed, replays }: Pick<AnalysisStatus, 'analyzed' | 'replays'>,
  state: Pick<
    UploaderState,
    'connection' | 'replayDir' | 'replayDirAuto' | 'replayLookedIn' | 'replayFoundElsewhere'
  >,
): ReplayNotice {
  const { connection, replayDir, replayDirAuto, replayFoundElsewhere: found, replayLookedIn } = state;
  const isElsewhere = connection === 'other_app';
  return {
    text: replayDirAuto
      ? 'Veldane looked for your saved Rocket League replays in these folders and found none:'
      : replays === 'missing'
        ? "The replay folder you chose isn't there:"
        : 'The replay folder you chose has no replays in it:',
    folders: replayLookedIn.length > 0 ? replayLookedIn : [replayDir],
    ...(found && !isElsewhere && { found }),
    isElsewhere,
    isNew: analyzed === 0,
  };
}

/** The folders without the beginning that they share, such as "…\TAGame\Demos". */
export function shortPaths(folders: readonly string[]): string[] {
  const paths = folders.map(folder => folder.split(/(?=[\\/])/));
  const fork = paths[0].findIndex((part, index) => paths.some(path => path[index] !== part));
  return fork < 2 ? [...folders] : paths.map(path => `…${path.slice(fork - 1).join('')}`);
}
