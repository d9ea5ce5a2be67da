// What is new in this version: once by itself after an update, and whenever the player asks.
import type { PageBridge } from '../../ipc/page-bridge';
import type { WhatsNewNotes } from '../../updates/release-notes';
import { asking } from '../asking';
import { byId, h, showLine } from '../dom';

export async function initWhatsNew(bridge: PageBridge): Promise<void> {
  const dialog = byId<HTMLDialogElement>('whats-new');
  const open = byId<HTMLButtonElement>('whats-new-open');
  byId('whats-new-close').addEventListener('click', () => dialog.close());
  const showAgain = async () => show(await bridge.whatsNew());
  asking(open, showAgain, { failed: "Couldn't open what's new. Try again." });
  try {
    const [notes, unseen] = await Promise.all([bridge.whatsNew(), bridge.whatsNewAtLaunch()]);
    open.hidden = !notes;
    show(unseen);
  } catch {
    // The page does without them.
  }
}

function show(notes: WhatsNewNotes | null): void {
  if (!notes) return;
  const { date, groups, version } = notes;
  byId('whats-new-title').textContent = `What's new in Veldane ${version}`;
  showLine('whats-new-date', date && `Released ${date}`);
  byId('whats-new-body').replaceChildren(
    ...groups.map(({ heading, items }) => {
      const group = h('section', 'whats-new-group');
      const list = h('ul');
      list.append(...items.map(item => h('li', '', item)));
      group.append(h('h3', '', heading), list);
      return group;
    }),
  );
  const dialog = byId<HTMLDialogElement>('whats-new');
  if (!dialog.open) dialog.showModal();
}
