// Answers what the Create a map page asks. It names designs by their ids and files by dialogs: no path that it
// sends is ever opened.
import { asObject } from '../../shared/json';
import type { CreatorService } from '../creator/creator-service';
import type { CreatorRequests, HandlerTable } from './channels';

export function createCreatorIpcHandlers(creator: CreatorService): HandlerTable<CreatorRequests> {
  const idOf = (payload: unknown) => String(asObject(payload).id);
  return {
    'creator:list': () => creator.status(),
    'creator:open': payload => creator.open(idOf(payload)),
    'creator:save': payload => creator.save(asObject(payload).design),
    'creator:new': payload => {
      const { from, name, template } = asObject(payload);
      return from === undefined ? creator.create(template, name) : creator.duplicate(from);
    },
    'creator:delete': payload => ({ ok: creator.remove(idOf(payload)) }),
    'creator:export': payload => creator.export(idOf(payload)),
    'creator:copy-text': payload => creator.copyText(idOf(payload), asObject(payload).which),
    'creator:open-link': async payload => ({ ok: await creator.openLink(asObject(payload).link) }),
    'creator:open-folder': payload => ({ ok: creator.openFolder(idOf(payload)) }),
    // No sample map comes with the app yet.
    'creator:try-sample': () => ({ ok: false, error: 'no-sample' }),
    'creator:test': payload => {
      const { pick, whenClosed } = asObject(payload);
      return creator.test(idOf(payload), pick === true, whenClosed === true);
    },
    'creator:watch': payload => {
      const { pick, reason, stop } = asObject(payload);
      if (stop !== true) return creator.watch(idOf(payload), pick === true);
      creator.stopWatch(reason);
      return { ok: true };
    },
    // The game's files change only while it is closed.
    'creator:watch-while-open': () => ({ ok: false, error: 'not-available' }),
  };
}
