// The setting that starts the app when the player logs in. Linux has no list of such programs.
import type { UploaderState } from '../../../uploader/uploader-state';
import type { PageBridge } from '../../ipc/page-bridge';
import { byId } from '../dom';

export function initStartupSetting(bridge: PageBridge): (state: UploaderState) => void {
  byId('set-startup').hidden = bridge.os === 'linux';
  const box = byId<HTMLInputElement>('start-with-windows');
  box.addEventListener('change', () => bridge.setStartWithWindows(box.checked));
  return ({ startWithWindows }) => {
    box.checked = startWithWindows;
  };
}
