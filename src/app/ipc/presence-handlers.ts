// Answers the page about the player's Discord profile, and hears which page is open.

import { asObject } from '../../shared/json';
import type { PresenceService } from '../discord/presence-service';
import type { HandlerTable, PresenceRequests } from './channels';
import { IpcInputError } from './payload';

export function createPresenceIpcHandlers(presence: PresenceService): HandlerTable<PresenceRequests> {
  return {
    'presence:get': () => presence.view(),
    'presence:set-enabled': change => {
      const { enabled } = asObject(change);
      if (typeof enabled !== 'boolean') {
        throw new IpcInputError('presence:set-enabled takes {enabled: boolean}');
      }
      return presence.setEnabled(enabled);
    },
    'presence:tab': page => {
      const { tab } = asObject(page);
      if (typeof tab === 'string') presence.set({ tab });
    },
  };
}
