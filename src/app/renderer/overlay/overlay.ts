// The Overlay page: whether and where the player is told of replays that they didn't save.
import type { PageBridge } from '../../ipc/page-bridge';
import type { OverlayChoice } from '../../overlay/overlay-settings';
import type { OverlayStatus } from '../../overlay/overlay-status';
import { asking } from '../asking';
import { byId, showLine } from '../dom';
import { latest } from '../latest';
import { saveSetting, settingFailed } from '../save-setting';
import { drawHomeNote } from './home-note';

export function initOverlayUi(bridge: PageBridge): void {
  const toggle = byId<HTMLInputElement>('replay-alerts-on');
  const corner = byId<HTMLSelectElement>('overlay-corner');
  const shots = byId('overlay-shots');
  // Nothing shows over a game on Linux.
  for (const part of [byId('set-overlay-corner'), shots]) part.hidden = bridge.os === 'linux';

  const status = latest<OverlayStatus>(value => {
    showLine('replay-alerts-status', value.message);
    showLine('replay-alerts-binding', value.binding);
    byId('overlay-sample').hidden = value.sample === undefined;
    byId('overlay-sample-name').textContent = value.sample ?? '';
    drawHomeNote(bridge, value.homeNote);
  });
  bridge.onOverlayStatus(status.take);
  void status.ask(bridge.overlayStatus).catch(() => {});
  const nextSample = () => status.ask(bridge.overlayTestSample);
  asking(byId<HTMLButtonElement>('overlay-sample-next'), nextSample, { failed: "There isn't another one." });

  const choice = latest<OverlayChoice>(value => {
    toggle.checked = value.enabled;
    corner.value = value.corner;
    shots.dataset.corner = value.corner;
  });
  const load = () => void choice.ask(bridge.overlaySettings).catch(() => {});
  const save = (wanted: Partial<OverlayChoice>) => choice.ask(() => bridge.setOverlaySettings(wanted));
  asking(toggle, () => save({ enabled: toggle.checked }), { failed: settingFailed });
  corner.addEventListener('change', async () => {
    const wanted = corner.value as OverlayChoice['corner'];
    if (!(await saveSetting('overlay-corner-error', () => save({ corner: wanted })))) load();
  });
  load();
}
