// Whether the coach only tells what separates lost games from won ones. Answers how to load the setting.
import type { PageBridge } from '../../ipc/page-bridge';
import { byId, setEnabled } from '../dom';
import { saveSetting } from '../save-setting';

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
  box.addEventListener('change', async () => {
    const wanted = box.checked;
    setEnabled(box, false);
    if (!(await saveSetting('loss-tips-error', () => bridge.setLossSpecificTips(wanted)))) {
      box.checked = !wanted;
    }
    await load();
  });
  return load;
}
