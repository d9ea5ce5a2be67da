// Builds what the player's friends see on Discord, and tells it what the player does.
import { join } from 'node:path';
import { app, type BrowserWindow } from 'electron';
import type { GameMonitor } from '../../../game/game-monitor';
import type { CustomMapsService } from '../../custom-maps/custom-maps-service';
import { discordEndpoints } from '../../discord/endpoints';
import { PresenceClient } from '../../discord/presence-client';
import { PresenceService } from '../../discord/presence-service';
import type { OverlayService } from '../../overlay/overlay-service';
import type { AnalysisService } from '../../service/analysis-service';
import type { Launch } from '../launch';
import { pushToPage } from '../window/request-gate';

export interface PresenceSetup {
  launch: Launch;
  window: BrowserWindow;
  game: GameMonitor;
  analysis: AnalysisService;
  overlay: OverlayService;
  maps?: CustomMapsService;
}

const CLIENT_ID = /^\d{17,20}$/;
/** A made-up Discord takes any app. */
const TEST_CLIENT_ID = '100000000000000000';

export function createPresence(setup: PresenceSetup): PresenceService {
  const { analysis, game, launch, maps, overlay, window } = setup;
  const { build, hooks, log } = launch;
  const { buttonUrl, clientId } = build.identity.discord;
  const known = hooks.presence ? clientId || TEST_CLIENT_ID : clientId;
  const isOn = CLIENT_ID.test(known) && (!hooks.enabled || hooks.presence);
  const presence = new PresenceService({
    dir: join(app.getPath('userData'), 'discord'),
    client: isOn
      ? new PresenceClient({
          clientId: known,
          endpoints: discordEndpoints(process.env),
          log: line => log.write('info', `Discord presence: ${line}`),
        })
      : undefined,
    buttonUrl,
    log: line => log.write('warn', line),
  });
  presence.onChanged(view => pushToPage('presence:status', view));

  const followWindow = () => presence.set({ windowOpen: isOpen(window) });
  window.on('show', followWindow);
  window.on('hide', followWindow);
  window.on('minimize', followWindow);
  window.on('restore', followWindow);
  followWindow();
  game.onChange(activity => presence.set({ inMatch: activity === 'in-match' }));
  analysis.onStatus(({ running }) => presence.set({ analyzing: running }));
  maps?.onChange(({ state }) => presence.set({ customMapLoaded: state === 'loaded' }));
  const followAlerts = () => presence.set({ replayAlerts: overlay.settings().enabled });
  overlay.onStatus(followAlerts);
  followAlerts();
  launch.services.presence = presence;
  return presence;
}

/** A test launch may draw its window where nobody sees it. */
function isOpen(window: BrowserWindow): boolean {
  if (window.isDestroyed()) return false;
  return window.webContents.isOffscreen() || (window.isVisible() && !window.isMinimized());
}
