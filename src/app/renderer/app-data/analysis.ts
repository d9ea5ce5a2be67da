// The setting for the saved analyses: what there is, looking for new replays, and beginning anew.
import { asking, hold } from '../asking';
import { byId, h } from '../dom';
import { setStill } from '../redraw';
import type { AnalysisFrame } from '../shell/analysis-page';
import { LOOK_FAILED } from '../shell/library-line';
import { analysisSummary } from '../shell/library-status';

export function initAnalysisSetting({ bridge, onStatus }: AnalysisFrame): void {
  const rescan = byId<HTMLButtonElement>('rescan');
  onStatus(status => {
    const [summary, more] = analysisSummary(status);
    setStill(byId('analysis-summary'), h('b', '', summary), h('span', 'soft', more));
    hold(rescan, status.running);
  });
  // The main process asks the player before it deletes anything.
  const failed = (error: Error) => `Couldn't delete this data (${error.message}).`;
  const status = byId('analysis-error');
  asking(rescan, bridge.rescanLibrary, { status, failed: LOOK_FAILED });
  asking(byId<HTMLButtonElement>('clear-analysis'), bridge.clearAnalysisData, { status, failed });
  asking(byId<HTMLButtonElement>('delete-history'), bridge.deleteHistory, { status, failed });
}
