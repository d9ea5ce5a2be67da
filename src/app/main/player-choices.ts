// What the app asks the player in dialogs of the system: which folder, where to save, whether to delete.
import { existsSync } from 'node:fs';
import { basename, isAbsolute, join } from 'node:path';
import { writeFileAtomic } from '../../shared/atomic-write';
import type { NativeDialogs } from './native-dialogs';

export interface ChoiceDeps {
  dialogs: NativeDialogs;
  documentsDir: string;
  /** Stands in for the player's choice in a test launch. */
  exportDir?: string;
}

export function playerChoices({ dialogs, documentsDir, exportDir }: ChoiceDeps) {
  /** Asks with "Cancel" as the way out, and also what closing the box or pressing Enter means. */
  const confirm = async (yes: string, title: string, message: string, detail: string): Promise<boolean> => {
    const buttons = [yes, 'Cancel'];
    const cancel = buttons.indexOf('Cancel');
    const pressed = await dialogs.ask({
      type: 'question',
      title,
      message,
      detail,
      buttons,
      defaultId: cancel,
      cancelId: cancel,
      noLink: true,
    });
    return pressed !== cancel;
  };

  return {
    chooseReplayFolder: (current?: string) =>
      dialogs.open({
        title: 'Choose your Rocket League replay folder',
        defaultPath: current,
        properties: ['openDirectory'],
      }),

    chooseExportParent: async (start: string) =>
      exportDir ??
      dialogs.open({
        title: 'Choose where to save your data',
        defaultPath: start,
        properties: ['openDirectory', 'createDirectory'],
      }),

    /** Answers the path of the saved file, or nothing when the player cancelled. */
    async saveCsv(fileName: string, content: string): Promise<string | undefined> {
      const chosen = await dialogs.save({
        title: 'Save stats as CSV',
        defaultPath: join(documentsDir, fileName),
        filters: [{ name: 'CSV (semicolon-separated)', extensions: ['csv'] }],
        properties: ['showOverwriteConfirmation'],
      });
      if (!chosen || !isAbsolute(chosen)) return undefined;
      const file = /\.csv$/i.test(chosen) ? chosen : `${chosen}.csv`;
      // The dialog has asked only about the name that the player typed.
      const replaces = file !== chosen && existsSync(file);
      if (replaces && !(await confirmReplace(file))) return undefined;
      writeFileAtomic(file, `\uFEFF${content}`);
      return file;
    },

    confirmClearAnalysis: () =>
      confirm(
        'Clear',
        'Clear analysis data?',
        'Delete the saved replay analyses?',
        'Your replays are analyzed again from scratch, which takes a few minutes. Your replays, your match history on the Progress page, Ballchasing key, upload history and account choices are kept.',
      ),

    confirmDeleteHistory: () =>
      confirm(
        'Delete',
        'Delete match history?',
        'Delete the numbers Veldane keeps for each match?',
        'This removes the match history behind the Progress page, including matches whose replay is gone, and your training plans on Train, which are checked against it. None of it can be brought back. Matches whose replay you still have are measured again. Your replays, saved analyses, Ballchasing key, upload history and account choices are kept.',
      ),
  };

  function confirmReplace(file: string): Promise<boolean> {
    return confirm(
      'Replace',
      'Replace file?',
      `${basename(file)} already exists.`,
      'Do you want to replace it?',
    );
  }
}
