// Runs before the page over the game and gives it `veldaneOverlay`: it can hear of cards, and say nothing.
import { contextBridge, ipcRenderer } from 'electron';
import type { CardChannel } from '../../ipc/channels';
import type { CardMessage } from '../../overlay/cards';

const CHANNEL: CardChannel = 'overlay:card';

contextBridge.exposeInMainWorld('veldaneOverlay', {
  onCard: (listener: (message: CardMessage) => void) =>
    void ipcRenderer.on(CHANNEL, (_, message) => listener(message)),
});
