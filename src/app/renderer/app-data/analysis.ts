// The setting for the saved analyses: what there is, looking for new replays, and beginning anew.
import { asking, hold } from '../asking';
import { byId } from '../dom';
import type { AnalysisFrame } from '../shell/analysis-frame';
import { LOOK_FAILED } from '../shell/library-line';
import { analysisSummary } from '../shell/library-status';

export function initAnalysisSetting({ bridge, onStatus }: AnalysisFrame): void {
  const rescan = byId<HTMLButtonElement>('rescan');
  onStatus(status => {
    byId('analysis-summary').textContent = analysisSummary(status);
    hold(rescan, status.running);
  });
  // The main process asks the player before it deletes anything.
  const failed = (error: Error) => `Couldn't delete this data (${error.message}). Try again.`;
  const status = byId('analysis-error');
  asking(rescan, bridge.rescanLibrary, { status, failed: LOOK_FAILED });
  asking(byId<HTMLButtonElement>('clear-analysis'), bridge.clearAnalysisData, { status, failed });
  asking(byId<HTMLButtonElement>('delete-history'), bridge.deleteHistory, { status, failed });
}
