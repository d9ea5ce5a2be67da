// The setting that records every match, also those without a saved replay.
import type { RecorderStatus } from '../../../recorder/recorder-status';
import type { UploaderState } from '../../../uploader/uploader-state';
import type { Answer } from '../../ipc/channels';
import type { PageBridge } from '../../ipc/page-bridge';
import { asking } from '../asking';
import { byId, h, showLine } from '../dom';
import { latest } from '../latest';
import { autostartAdvice, recordingView } from './recording-texts';

/** Answers what follows the app's own start at login. */
export function initRecordingSetting(bridge: PageBridge): (state: UploaderState) => void {
  const toggle = byId<HTMLButtonElement>('recording-toggle');
  const startButton = byId<HTMLButtonElement>('recording-autostart-button');
  let shown: RecorderStatus | undefined;
  let known: Answer<'recorder:autostart'> = null;

  const drawAdvice = () => {
    const advice = autostartAdvice(shown, known);
    byId('recording-autostart').hidden = !advice;
    byId('recording-autostart-line').textContent = advice?.warning ?? '';
    startButton.textContent = advice?.button ?? '';
    showLine('recording-autostart-exe', advice?.exe);
  };
  const status = latest<RecorderStatus>(value => {
    shown = value;
    const { button, error, isOn, line, mark, title } = recordingView(value);
    byId('recording-line').className = `status ${mark}`;
    byId('recording-line').replaceChildren(h('b', '', line));
    byId('recording-explainer').hidden = isOn;
    showLine('recording-error', error);
    toggle.textContent = button;
    toggle.title = title;
    drawAdvice();
  });
  const autostart = latest<Answer<'recorder:autostart'>>(value => {
    known = value;
    drawAdvice();
  });
  const refreshAutostart = () =>
    void autostart.ask(bridge.recordingAutostart).catch(() => autostart.take(null));

  const change = () => {
    const isOn = shown !== undefined && shown.state !== 'off';
    return status.ask(isOn ? bridge.disableRecording : bridge.enableRecording);
  };
  asking(toggle, change, { failed: "Couldn't change this. Try again." });
  const startItself = () => autostart.ask(bridge.enableRecordingAutostart);
  asking(startButton, startItself, { failed: "Couldn't change this. Try again." });
  bridge.onRecorderStatus(status.take);
  void status.ask(bridge.recorderStatus).catch(() => {});
  window.addEventListener('focus', refreshAutostart);

  let startsItself: boolean | undefined;
  return ({ startWithWindows }) => {
    if (startWithWindows === startsItself) return;
    startsItself = startWithWindows;
    refreshAutostart();
  };
}
