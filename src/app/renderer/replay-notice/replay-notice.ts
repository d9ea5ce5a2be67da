// What a player is told whose replays can't be found: where they were looked for, and what to do.
import type { UploaderState } from '../../../uploader/uploader-state';
import type { AnalysisStatus } from '../../answers/analysis-status';

export interface ReplayNotice {
  first: string;
  /** Where replays were looked for. */
  folders: string[];
  lines: string[];
  /** Holds replays, unlike the chosen folder. */
  found?: string;
  /** False while the other app looks after the folder. */
  canChoose: boolean;
}

const WHY_NONE =
  "Rocket League keeps a replay only when you save it, at the end of a match or from Match History. Your matches still show from the game's logs, but their stats need the saved replays.";

export function replayNotice(
  { replays, running }: Pick<AnalysisStatus, 'replays' | 'running'>,
  state: Pick<
    UploaderState,
    'connection' | 'replayDir' | 'replayDirAuto' | 'replayLookedIn' | 'replayFoundElsewhere'
  >,
): ReplayNotice | undefined {
  if (!replays || running) return undefined;
  const { connection, replayDir, replayDirAuto, replayFoundElsewhere: found, replayLookedIn } = state;
  const notice = {
    first: replayDirAuto
      ? 'Veldane looked for your saved Rocket League replays in these folders and found none:'
      : replays === 'missing'
        ? "The replay folder you chose isn't there:"
        : 'The replay folder you chose has no replays in it:',
    folders: replayLookedIn.length > 0 ? replayLookedIn : [replayDir],
  };
  if (connection === 'other_app') {
    const line =
      'The Veldane Uploader is open and looks after the replay folder: change it there, or close it and choose the folder here.';
    return { ...notice, lines: [WHY_NONE, line], canChoose: false };
  }
  if (!replayDirAuto && found) {
    const line = 'Veldane found your replays in another folder:';
    return { ...notice, lines: [WHY_NONE, line], found, canChoose: true };
  }
  const line = 'If your replays are in another folder, choose it and Veldane reads them.';
  return { ...notice, lines: [WHY_NONE, line], canChoose: true };
}
