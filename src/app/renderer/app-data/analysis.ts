// The setting for the saved analyses: what there is, looking for new replays, and beginning anew.
import { asking } from '../asking';
import { byId, setEnabled } from '../dom';
import type { AnalysisFrame } from '../shell/analysis-frame';
import { analysisSummary } from '../shell/library-status';

export function initAnalysisSetting({ bridge, onStatus }: AnalysisFrame): void {
  const rescan = byId<HTMLButtonElement>('rescan');
  onStatus(status => {
    byId('analysis-summary').textContent = analysisSummary(status);
    setEnabled(rescan, !status.running);
  });
  asking(rescan, bridge.rescanLibrary, { failed: "Couldn't look for new replays. Try again." });
  // The main process asks the player before it deletes anything.
  const failed = (error: Error) => `Couldn't delete this data (${error.message}). Try again.`;
  const status = byId('analysis-error');
  asking(byId<HTMLButtonElement>('clear-analysis'), bridge.clearAnalysisData, { status, failed });
  asking(byId<HTMLButtonElement>('delete-history'), bridge.deleteHistory, { status, failed });
}
