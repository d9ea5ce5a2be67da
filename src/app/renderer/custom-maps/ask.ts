// A question over the page, before something that the player should know about first.

import { byId, h } from '../dom';
import type { Question } from './view/questions';

/** Every way to close it but the one button is a no. */
export function ask({ cancel, extra = '', facts, ok, title }: Question): Promise<boolean> {
  const dialog = byId<HTMLDialogElement>('custom-maps-dialog');
  const okButton = byId('custom-maps-dialog-ok');
  const cancelButton = byId('custom-maps-dialog-cancel');
  byId('custom-maps-dialog-title').textContent = title;
  byId('custom-maps-dialog-facts').replaceChildren(...facts.map(fact => h('li', undefined, fact)));
  byId('custom-maps-dialog-extra').textContent = extra;
  okButton.textContent = ok;
  cancelButton.textContent = cancel;
  okButton.onclick = () => dialog.close('ok');
  cancelButton.onclick = () => dialog.close();
  dialog.returnValue = '';
  dialog.showModal();
  okButton.focus();
  return new Promise(resolve => {
    dialog.addEventListener('close', () => resolve(dialog.returnValue === 'ok'), { once: true });
  });
}
