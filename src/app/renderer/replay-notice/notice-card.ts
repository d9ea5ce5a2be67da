// What is said of the replay folder while it has no replays, with what the player can do about it.
import { listed } from '../../../shared/wording';
import type { PageBridge } from '../../ipc/page-bridge';
import { asking } from '../asking';
import { button, h } from '../dom';
import { type ReplayNotice, shortPaths } from './replay-notice';

const OTHER_APP =
  'The Veldane Uploader is open and looks after the replay folder: change it there, or close it and choose the folder here.';

export function folderPart(
  bridge: PageBridge,
  { folders, found, isElsewhere, text }: ReplayNotice,
): HTMLElement {
  const names = folders.length > 1 ? shortPaths(folders) : folders;
  const place = h('p', 'small soft path', `${text} ${listed(names)}`);
  place.title = folders.join('\n');
  const part = h('div', 'stack');
  if (found) part.append(foundPart(bridge, found));
  if (isElsewhere) {
    part.append(place, h('p', 'soft', OTHER_APP));
  } else {
    const row = folderButton('control', 'Choose replay folder', bridge.chooseFolder);
    row.append(place);
    part.append(row);
  }
  return part;
}

/** `found` holds replays, unlike the chosen folder. */
export function foundPart(bridge: PageBridge, found: string): HTMLElement {
  const part = h('div', 'stack');
  part.append(
    h('p', 'path', `Veldane found your replays in another folder: ${found}`),
    folderButton('control main', 'Use this folder', bridge.useFoundFolder),
  );
  return part;
}

function folderButton(look: string, text: string, ask: () => Promise<unknown>): HTMLElement {
  const control = button(look, text);
  const row = h('div', 'row');
  row.append(control);
  // The folder it leads to shows how that went.
  asking(control, ask, { failed: "Couldn't change the folder. Try again." });
  return row;
}
