// Whether the coach only tells what separates lost games from won ones. Answers how to load the setting.
import type { PageBridge } from '../../../ipc/page-bridge';
import { byId } from '../../dom';
import { saveSetting } from '../../save-setting';

export function initTipsSetting(bridge: PageBridge): () => void {
  const box = byId<HTMLInputElement>('loss-tips');
  const load = async () => {
    try {
      const { available, lossSpecificOnly } = await bridge.tipSettings();
      box.checked = lossSpecificOnly;
      box.disabled = !available;
    } catch {
      box.disabled = false;
    }
  };
  box.addEventListener('change', async () => {
    const wanted = box.checked;
    box.disabled = true;
    if (!(await saveSetting('loss-tips-error', () => bridge.setLossSpecificTips(wanted)))) {
      box.checked = !wanted;
    }
    await load();
    box.focus();
  });
  return load;
}
