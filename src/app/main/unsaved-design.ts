// What the page has of a design that isn't saved yet: the page alone knows it, and saves it before the window closes.
import type { WebContents } from 'electron';
import { asObject } from '../../shared/json';
import type { HandlerTable, UnsavedRequests } from '../ipc/channels';
import type { CloseGuardDeps } from './close-guard';
import { pushToPage } from './request-gate';

export function unsavedDesign(page: WebContents): {
  table: HandlerTable<UnsavedRequests>;
  closing: Pick<CloseGuardDeps, 'hasUnsaved' | 'save'>;
} {
  let isUnsaved = false;
  let answer = (_mayClose: boolean) => {};
  const settle = (mayClose: boolean) => {
    if (mayClose) isUnsaved = false;
    answer(mayClose);
  };
  // There is nothing left to save.
  page.on('render-process-gone', () => settle(true));
  // A page that hangs can't save, and must not keep the window open.
  page.on('unresponsive', () => answer(true));
  return {
    table: {
      'creator:unsaved': payload => {
        isUnsaved = asObject(payload).unsaved === true;
      },
      'creator:may-close': payload => settle(asObject(payload).mayClose === true),
    },
    closing: {
      hasUnsaved: () => isUnsaved,
      save: () =>
        new Promise(resolve => {
          answer = resolve;
          pushToPage('creator:closing', null);
        }),
    },
  };
}
