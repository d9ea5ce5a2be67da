// Answers what a page asks about the app itself.
import { safeExternalUrl, VELDANE_LINKS } from '../../shared/outside-links';
import type { AboutInfo, AppRequests, HandlerTable } from './channels';
import { expectNothing, IpcInputError } from './payload';

export interface AppHandlerDeps {
  about(): AboutInfo;
  /** Builds the report that players paste into a bug report. */
  diagnostics(): string | Promise<string>;
  copyText(text: string): Promise<void>;
  /** Opens a page in the player's browser. */
  openExternal(url: string): Promise<void>;
}

export function createAppIpcHandlers(deps: AppHandlerDeps): HandlerTable<AppRequests> {
  let previewed: string | undefined;
  return {
    'app:about': deps.about,
    'app:open-external': async address => {
      const url = safeExternalUrl(address, VELDANE_LINKS);
      if (!url) throw new IpcInputError("That link can't be opened from the app");
      await deps.openExternal(url);
    },
    'app:diagnostics-preview': async payload => {
      expectNothing(payload);
      previewed = await deps.diagnostics();
      return previewed;
    },
    // Players see what they share: exactly the text shown last is copied.
    'app:copy-diagnostics': async payload => {
      expectNothing(payload);
      if (previewed === undefined) return false;
      await deps.copyText(previewed);
      return true;
    },
  };
}
