// The Updates card, and the button in the sidebar that asks for a restart.
import type { PageBridge } from '../../ipc/page-bridge';
import type { UpdateView } from '../../updates/update-view';
import { shownVersion } from '../../updates/version';
import { asking, LINK_FAILED } from '../asking';
import { byId, setEnabled, showLine } from '../dom';
import { latest } from '../latest';
import { focusPlace, showSetting } from '../shell/navigation';
import { sidebarUpdate, updateStatus } from './update-texts';

const PRODUCT = 'Veldane';
const BUSY_PHASES: readonly string[] = ['off', 'checking', 'downloading', 'waiting'];

export function initUpdatesUi(bridge: PageBridge): void {
  let sidebarAction: 'restart' | 'settings' = 'settings';
  const updates = latest<UpdateView>(view => {
    drawCard(view);
    const button = byId('update-ready');
    const update = sidebarUpdate(view, PRODUCT);
    button.hidden = !update;
    if (!update) return;
    sidebarAction = update.action;
    button.title = update.title;
    button.ariaLabel = update.text;
    button.querySelector('.lbl')!.textContent = update.text;
  });
  const ask = (request: () => Promise<UpdateView>) => void updates.ask(request).catch(() => {});

  byId('updates-check').addEventListener('click', () => ask(bridge.checkForUpdates));
  byId('updates-restart').addEventListener('click', () => ask(bridge.restartToUpdate));
  asking(byId<HTMLButtonElement>('updates-download'), bridge.openDownloadPage, { failed: LINK_FAILED });
  byId('update-ready').addEventListener('click', () => {
    if (sidebarAction === 'restart') ask(bridge.restartToUpdate);
    else showSetting('set-updates');
  });
  bridge.onUpdateStatus(updates.take);
  ask(bridge.updateStatus);
}

function drawCard(view: UpdateView): void {
  const { checkedAt, enabled, error, phase, ready, running } = view;
  const { sign, text } = updateStatus(view, PRODUCT);
  const status = byId('updates-status');
  status.textContent = text;
  status.parentElement!.className = `status ${sign}`;
  byId('updates-version').textContent = `${PRODUCT} ${shownVersion(running)}`;
  showLine('updates-checked', enabled && checkedAt !== undefined && `Last checked ${timeText(checkedAt)}`);

  byId('updates-error').hidden = !error;
  byId('updates-download').hidden = !error;
  byId('updates-error-text').textContent = error
    ? `${PRODUCT} couldn't install the update. Download the latest version and run it; your data is kept.`
    : '';
  byId('updates-error-detail').textContent = error ? `Details: ${error}.` : '';

  setEnabled(byId<HTMLButtonElement>('updates-check'), !BUSY_PHASES.includes(phase));
  const restart = byId('updates-restart');
  const hadFocus = restart === document.activeElement;
  restart.hidden = !ready || phase === 'waiting';
  if (restart.hidden && hadFocus) focusPlace(byId('updates-title'));
}

function timeText(at: number): string {
  return new Date(at).toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
}
