// The Overlay page: whether and where the player is told of replays that they didn't save.
import type { PageBridge } from '../../ipc/page-bridge';
import type { OverlayChoice } from '../../overlay/overlay-settings';
import type { OverlayStatus } from '../../overlay/overlay-status';
import { byId, setEnabled, showLine } from '../dom';
import { latest } from '../latest';
import { drawHomeNote } from './home-note';

export function initOverlayUi(bridge: PageBridge): void {
  const toggle = byId<HTMLInputElement>('replay-alerts-on');
  const corner = byId<HTMLSelectElement>('overlay-corner');
  const shots = byId('overlay-shots');
  // Nothing shows over a game on Linux.
  shots.hidden = bridge.os === 'linux';

  const status = latest<OverlayStatus>(value => {
    showLine('replay-alerts-status', value.message);
    showLine('replay-alerts-binding', value.binding);
    byId('overlay-sample').hidden = value.sample === undefined;
    byId('overlay-sample-name').textContent = value.sample ?? '';
    drawHomeNote(bridge, value.homeNote);
  });
  bridge.onOverlayStatus(status.take);
  void status.ask(bridge.overlayStatus).catch(() => {});
  byId('overlay-sample-next').addEventListener('click', () => {
    void status.ask(bridge.overlayTestSample).catch(() => {});
  });

  const choice = latest<OverlayChoice>(value => {
    toggle.checked = value.enabled;
    corner.value = value.corner;
    shots.dataset.corner = value.corner;
  });
  const change = async (wanted: Partial<OverlayChoice>) => {
    for (const control of [toggle, corner]) setEnabled(control, false);
    await choice.ask(() => bridge.setOverlaySettings(wanted)).catch(() => {});
    for (const control of [toggle, corner]) setEnabled(control, true);
  };
  toggle.addEventListener('change', () => change({ enabled: toggle.checked }));
  corner.addEventListener('change', () => change({ corner: corner.value as OverlayChoice['corner'] }));
  void choice.ask(bridge.overlaySettings).catch(() => {});
}
