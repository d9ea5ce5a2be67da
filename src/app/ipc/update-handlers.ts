// Answers what pages ask about versions: whether there is a newer one, how its update stands, and what is new.
import { LINKS } from '../../shared/addresses';
import type { UpdateView } from '../updates/update-view';
import type { VersionCheck } from '../updates/version-check';
import type { WhatsNew } from '../updates/whats-new';
import type { HandlerTable, UpdateRequests } from './channels';

export interface UpdateHandlerDeps {
  running: string;
  /** Absent in a build or a launch without updates. */
  updates?: { view(): UpdateView; check(): Promise<unknown>; restart(): void };
  versionCheck: VersionCheck;
  whatsNew: Pick<WhatsNew, 'atLaunch' | 'view'>;
  /** Opens a page in the player's browser. */
  openExternal: (url: string) => Promise<void>;
}

export function createUpdateIpcHandlers({
  openExternal,
  running,
  updates,
  versionCheck,
  whatsNew,
}: UpdateHandlerDeps): HandlerTable<UpdateRequests> {
  const view = (): UpdateView => updates?.view() ?? { enabled: false, running, phase: 'off' };
  return {
    'updates:status': view,
    'updates:check-now': async () => {
      await updates?.check();
      return view();
    },
    'updates:restart': () => {
      updates?.restart();
      return view();
    },
    'updates:open-download-page': () => openExternal(LINKS.download),
    'version:status': () => versionCheck.current,
    'whatsnew:view': () => whatsNew.view(),
    'whatsnew:launch': () => whatsNew.atLaunch(),
  };
}
