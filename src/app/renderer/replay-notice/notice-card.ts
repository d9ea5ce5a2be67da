// The "No replays found" card on Matches and on Game & replays.
import type { UploaderState } from '../../../uploader/uploader-state';
import type { AnalysisStatus } from '../../answers/analysis-status';
import type { PageBridge } from '../../ipc/page-bridge';
import { asking } from '../asking';
import { button, byId, h } from '../dom';
import type { AnalysisFrame } from '../shell/analysis-frame';
import { stateSign } from '../state-sign';
import { type ReplayNotice, replayNotice } from './replay-notice';

export function initReplayNotice({ bridge, onStatus }: AnalysisFrame): (state: UploaderState) => void {
  let status: AnalysisStatus | undefined;
  let state: UploaderState | undefined;
  let drawn = '';

  const draw = () => {
    const notice = status && state && replayNotice(status, state);
    const content = notice ? JSON.stringify(notice) : '';
    if (content === drawn) return;
    drawn = content;
    // Game & replays has its own "Change folder".
    for (const [id, hasChoice] of [
      ['matches-replay-notice', true] as const,
      ['replay-dir-notice', false] as const,
    ]) {
      byId(id).hidden = !notice;
      byId(id).replaceChildren(...(notice ? [noticeCard(notice, bridge, hasChoice)] : []));
    }
  };
  onStatus(newest => {
    status = newest;
    draw();
  });
  return newest => {
    state = newest;
    draw();
  };
}

function noticeCard(notice: ReplayNotice, bridge: PageBridge, hasChoice: boolean): HTMLElement {
  const { canChoose, first, folders, found, lines } = notice;
  const text = h('div', 'stack');
  text.append(
    h('h2', '', 'No replays found'),
    h('p', '', first),
    folderList(folders),
    ...lines.map(line => h('p', 'soft', line)),
  );
  if (found) text.append(folderList([found]));
  const buttons = h('div', 'row');
  if (found) buttons.append(askingButton('control main', 'Use this folder', bridge.useFoundFolder));
  if (canChoose && hasChoice) {
    const look = found ? 'control' : 'control main';
    buttons.append(askingButton(look, 'Choose replay folder', bridge.chooseFolder));
  }
  if (buttons.hasChildNodes()) text.append(buttons);

  const card = h('div', 'card state replay-notice');
  card.role = 'status';
  card.append(stateSign('empty'), text);
  return card;
}

function folderList(folders: readonly string[]): HTMLElement {
  const list = h('ul', 'path small');
  list.append(...folders.map(folder => h('li', '', folder)));
  return list;
}

/** The folder it leads to shows how that went. */
function askingButton(look: string, text: string, ask: () => Promise<unknown>): HTMLButtonElement {
  const control = button(look, text);
  asking(control, ask, { failed: "Couldn't change the folder. Try again." });
  return control;
}
