// Answers the page about replays that were not saved, and about the notes over the game.
import type { OverlayService } from '../overlay/overlay-service';
import { overlayChange } from '../overlay/overlay-settings';
import type { ReplayAlert } from '../overlay/replay-alert';
import type { HandlerTable, OverlayRequests, OverlayTestRequests } from './channels';

export function createOverlayIpcHandlers(
  overlay: OverlayService,
  alert: ReplayAlert,
): HandlerTable<OverlayRequests> {
  return {
    'replayalert:view': () => alert.view(),
    'replayalert:dismiss': () => alert.dismiss(),
    'overlay:settings': () => overlay.settings(),
    'overlay:set-settings': change => overlay.setSettings(overlayChange(change)),
    'overlay:status': () => overlay.status(),
  };
}

export function createOverlayTestIpcHandlers(overlay: OverlayService): HandlerTable<OverlayTestRequests> {
  return { 'overlay:test-sample': () => overlay.nextSample() };
}
