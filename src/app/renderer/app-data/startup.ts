// The setting that starts the app when the player logs in. Linux has no list of such programs.
import type { UploaderState } from '../../../uploader/uploader-state';
import type { PageBridge } from '../../ipc/page-bridge';
import { asking } from '../asking';
import { byId } from '../dom';
import { settingFailed } from '../save-setting';

export function initStartupSetting(bridge: PageBridge): (state: UploaderState) => void {
  byId('set-startup').hidden = bridge.os === 'linux';
  const box = byId<HTMLInputElement>('start-with-windows');
  asking(box, () => bridge.setStartWithWindows(box.checked), { failed: settingFailed });
  return ({ startWithWindows }) => {
    box.checked = startWithWindows;
  };
}
