// The sidebar's line about the player's replays, with the button that looks for new ones.
import type { AnalysisStatus } from '../../answers/analysis-status';
import { asking, hold } from '../asking';
import { byId, showParts } from '../dom';
import type { AnalysisFrame } from './analysis-page';
import { libraryStatusLine, refreshResultLine } from './library-status';

/** So long the result of a click on Refresh stays. */
const RESULT_MS = 5000;

export const LOOK_FAILED = "Couldn't look for new replays. Try again.";

export function initLibraryLine({ bridge, onStatus }: Pick<AnalysisFrame, 'bridge' | 'onStatus'>): void {
  const text = byId('library-text');
  const bar = byId<HTMLProgressElement>('library-progress');
  const button = byId<HTMLButtonElement>('library-refresh');
  let clickedAt = 0;

  const draw = (status: AnalysisStatus) => {
    const line = libraryStatusLine(status);
    const result = clickedAt > 0 ? refreshResultLine(status, clickedAt) : undefined;
    if (result !== undefined) {
      clickedAt = 0;
      setTimeout(askAgain, RESULT_MS);
    }
    byId('library-bar').hidden = false;
    showParts(text, result ?? line.text);
    text.title = status.folder;
    text.classList.toggle('no-folder', status.replays === 'missing');
    hold(button, status.running);
    button.title = `Look for new replays now. ${text.textContent}`;
    bar.hidden = line.progress === undefined;
    bar.value = line.progress ?? 0;
  };
  const askAgain = () => bridge.analysisStatus().then(draw, () => {});

  onStatus(draw);
  const look = async () => {
    clickedAt = Date.now();
    text.textContent = 'Checking for new replays...';
    // Without a folder nothing is scanned, and nothing is told of it.
    await bridge.rescanLibrary().finally(askAgain);
  };
  asking(button, look, { failed: LOOK_FAILED });
}
