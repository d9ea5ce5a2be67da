// Runs before the main window's page and gives it `velbridge`.
import { contextBridge, ipcRenderer } from 'electron';
import { inPlainWords } from '../../../shared/file-errors';
import { createPageBridge } from '../../ipc/page-bridge';

// Electron wraps the message of a handler's error in words that no player should read.
const ELECTRONS_WORDS = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

contextBridge.exposeInMainWorld(
  'velbridge',
  createPageBridge({
    os: process.platform,
    request: (channel, ...payload) =>
      ipcRenderer.invoke(channel, ...payload).catch((error: Error) => {
        throw new Error(inPlainWords(error.message.replace(ELECTRONS_WORDS, '')));
      }),
    subscribe: (event, listener) => void ipcRenderer.on(event, (_, value) => listener(value)),
  }),
);
