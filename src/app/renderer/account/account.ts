// The Discord page: whether friends see there what the player does. A build that Discord doesn't know has none.
import { type PresenceView, STATUS_TEXT } from '../../discord/presence-view';
import type { PageBridge } from '../../ipc/page-bridge';
import { byId, setEnabled } from '../dom';
import { latest } from '../latest';
import { currentTab, onTabChange } from '../shell/navigation';

const MARKS: Record<PresenceView['status'], string> = { ready: 'ok', waiting: '', off: '', refused: 'warn' };

export function initDiscordUi(bridge: PageBridge): void {
  const toggle = byId<HTMLInputElement>('presence-on');
  const presence = latest<PresenceView>(({ available, enabled, status }) => {
    byId('tab-account').hidden = !available;
    byId('set-discord').hidden = !available;
    toggle.checked = enabled;
    byId('presence-profile').hidden = !enabled;
    byId('presence-status').className = `small status ${MARKS[status]}`;
    byId('presence-status').textContent = STATUS_TEXT[status];
  });
  bridge.onPresenceChanged(presence.take);
  void presence.ask(bridge.presenceView).catch(() => {});
  toggle.addEventListener('change', async () => {
    const wanted = toggle.checked;
    setEnabled(toggle, false);
    await presence
      .ask(() => bridge.presenceSetEnabled(wanted))
      .catch(() => {
        toggle.checked = !wanted;
      });
    setEnabled(toggle, true);
  });

  const tellTab = (tab: string) => void bridge.presenceTab(tab).catch(() => {});
  tellTab(currentTab());
  onTabChange(tellTab);
}
