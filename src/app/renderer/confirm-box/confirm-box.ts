// A question over the page. Everything else waits until the player has answered it.
import { button, h } from '../dom';

/** Answers whether the player pressed "OK"; Escape and "Cancel" are a no. */
export function confirmBox(message: string, question: string): Promise<boolean> {
  const box = h('dialog', 'card confirm');
  const ok = button('control main', 'OK', () => box.close('ok'));
  const cancel = button('control', 'Cancel', () => box.close());
  const buttons = h('div', 'row');
  buttons.append(cancel, ok);
  box.append(h('p', '', message), h('p', 'question', question), buttons);
  document.body.append(box);
  box.showModal();
  ok.focus();
  return new Promise(resolve =>
    box.addEventListener('close', () => {
      box.remove();
      resolve(box.returnValue === 'ok');
    }),
  );
}
