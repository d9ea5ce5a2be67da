// Answers the page about replays that were not saved, and about the notes over the game.
import type { OverlayService } from '../overlay/overlay-service';
import { overlayChange } from '../overlay/overlay-settings';
import type { ReplayAlert } from '../overlay/replay-alert';
import type { HandlerTable, OverlayRequests, OverlayTestRequests, ReplayAlertRequests } from './channels';

export function createReplayAlertIpcHandlers(alert: ReplayAlert): HandlerTable<ReplayAlertRequests> {
  return {
    'replayalert:view': () => alert.view(),
    'replayalert:dismiss': () => alert.dismiss(),
  };
}

export function createOverlayIpcHandlers(overlay: OverlayService): HandlerTable<OverlayRequests> {
  return {
    'overlay:settings': () => overlay.settings(),
    'overlay:set-settings': change => overlay.setSettings(overlayChange(change)),
    'overlay:status': () => overlay.status(),
  };
}

export function createOverlayTestIpcHandlers(overlay: OverlayService): HandlerTable<OverlayTestRequests> {
  return { 'overlay:test-sample': () => overlay.nextSample() };
}
