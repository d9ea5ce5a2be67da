// Whether the coach only tells what separates lost games from won ones. Answers how to load the setting.
import type { PageBridge } from '../../ipc/page-bridge';
import { asking } from '../asking';
import { byId, setEnabled } from '../dom';
import { settingFailed } from '../save-setting';

export function initTipsSetting(bridge: PageBridge): () => void {
  const box = byId<HTMLInputElement>('loss-tips');
  const load = async () => {
    try {
      const { available, lossSpecificOnly } = await bridge.tipSettings();
      box.checked = lossSpecificOnly;
      setEnabled(box, available);
    } catch {
      setEnabled(box, true);
    }
  };
  asking(box, () => bridge.setLossSpecificTips(box.checked).then(load), {
    status: byId('loss-tips-error'),
    failed: settingFailed,
  });
  return load;
}
