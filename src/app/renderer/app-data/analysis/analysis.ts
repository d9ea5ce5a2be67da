// The setting for the saved analyses: what there is, looking for new replays, and beginning anew.
import { byId } from '../../dom';
import type { AnalysisFrame } from '../../shell/analysis-frame';
import { analysisSummary } from '../../shell/library-status';

export function initAnalysisSetting({ bridge, onStatus }: AnalysisFrame): void {
  const rescan = byId<HTMLButtonElement>('rescan');
  const clear = byId<HTMLButtonElement>('clear-analysis');
  onStatus(status => {
    byId('analysis-summary').textContent = analysisSummary(status);
    rescan.disabled = status.running;
  });
  rescan.addEventListener('click', () => bridge.rescanLibrary());
  clear.addEventListener('click', async () => {
    clear.disabled = true;
    await bridge.clearAnalysisData().catch(() => {});
    clear.disabled = false;
    clear.focus();
  });
}
