// The setting for the saved analyses: what there is, looking for new replays, and beginning anew.
import { byId, setEnabled, showLine } from '../dom';
import type { AnalysisFrame } from '../shell/analysis-frame';
import { analysisSummary } from '../shell/library-status';

export function initAnalysisSetting({ bridge, onStatus }: AnalysisFrame): void {
  const rescan = byId<HTMLButtonElement>('rescan');
  onStatus(status => {
    byId('analysis-summary').textContent = analysisSummary(status);
    setEnabled(rescan, !status.running);
  });
  rescan.addEventListener('click', () => bridge.rescanLibrary());
  asksWhenPressed('clear-analysis', bridge.clearAnalysisData);
  asksWhenPressed('delete-history', bridge.deleteHistory);
}

/** The main process asks the player before it deletes anything. */
function asksWhenPressed(id: string, ask: () => Promise<unknown>): void {
  const button = byId<HTMLButtonElement>(id);
  button.addEventListener('click', async () => {
    setEnabled(button, false);
    showLine('analysis-error');
    await ask().catch((error: Error) => {
      showLine('analysis-error', `Couldn't delete this data (${error.message}). Try again.`);
    });
    setEnabled(button, true);
  });
}
