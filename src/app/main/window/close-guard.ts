// Whether the main window may close: what the player has designed is saved and a loaded custom map put back first,
// and an upload is not cut off without asking.
import type { BusyReason } from '../../../uploader/uploader-state';
import type { Question } from './native-dialogs';

export interface CloseGuardDeps {
  /** Windows signs out or shuts down: nobody is there to answer, and there is no time. */
  sessionEnding: () => boolean;
  /** The player has designed something that isn't saved. */
  hasUnsaved: () => boolean;
  /** Answers whether the window may close: a player whose design can't be saved may want to stay. */
  save: () => Promise<boolean>;
  /** A custom map is loaded that must not stay in the game. */
  needsRestore: () => boolean;
  restore: () => Promise<unknown>;
  /** Is told how the restore ended: its outcome, or the error it failed with. */
  restored: (outcome: unknown) => void;
  busy: () => BusyReason | undefined;
  askNow: (question: Question) => number;
  /** Closes the window again. */
  close: () => void;
  /** The player keeps the app open after all. */
  stay: () => void;
}

/** Answers the listener for the window's close event. */
export function closeGuard(deps: CloseGuardDeps): (event: { preventDefault(): void }) => void {
  let restore: 'not yet' | 'running' | 'done' = 'not yet';

  const restoreThenClose = async () => {
    restore = 'running';
    deps.restored(await deps.restore().catch(error => error));
  };

  let isSaving = false;
  const saveThenClose = async () => {
    isSaving = true;
    const mayClose = await deps.save();
    isSaving = false;
    if (mayClose) deps.close();
    else deps.stay();
  };

  return event => {
    const isUnsaved = isSaving || deps.hasUnsaved();
    if (isUnsaved && !isSaving) void saveThenClose();
    if (deps.sessionEnding()) return;
    if (isUnsaved) {
      event.preventDefault();
      return;
    }
    if (restore === 'running') {
      event.preventDefault();
      return;
    }
    if (restore === 'not yet' && deps.needsRestore()) {
      event.preventDefault();
      void restoreThenClose().finally(() => {
        restore = 'done';
        deps.close();
      });
      return;
    }
    const reason = deps.busy();
    if (reason && deps.askNow(busyClosePrompt(reason)) === WAIT) {
      event.preventDefault();
      // The player stays and may load another map.
      restore = 'not yet';
      deps.stay();
    }
  };
}

const BUTTONS = ['Wait', 'Quit anyway'];
const WAIT = BUTTONS.indexOf('Wait');

function busyClosePrompt(reason: BusyReason): Question {
  return {
    type: 'question',
    buttons: BUTTONS,
    defaultId: WAIT,
    cancelId: WAIT,
    ...(reason === 'checking_key'
      ? {
          title: 'Checking your key',
          message: 'Your Ballchasing key is still being checked.',
          detail:
            "Wait a moment for it to finish. If you quit now, the app will simply ask for your key again next time if it wasn't saved.",
        }
      : {
          title: 'Upload in progress',
          message: 'A replay is uploading right now.',
          detail: 'If you quit, it will simply be uploaded again next time you open the app.',
        }),
  };
}
