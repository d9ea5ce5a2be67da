// The sidebar asks about an account that is in most of the games: "Is marlowfox you?"
import { byId } from '../dom';
import type { AnalysisFrame } from './analysis-frame';

export function initIdentityQuestion({ bridge, onStatus, refresh }: AnalysisFrame): void {
  const buttons = ['identity-yes', 'identity-no'].map(id => byId<HTMLButtonElement>(id));
  let account = '';
  let asked = false;

  const ask = async () => {
    asked = true;
    const question = await bridge.proposeIdentity().catch(() => null);
    account = question?.key ?? '';
    byId('identity-prompt').hidden = !question;
    byId('identity-prompt-text').textContent = question?.text ?? '';
  };
  const answer = async (isMe: boolean) => {
    if (!account) return;
    for (const button of buttons) button.disabled = true;
    await bridge.answerIdentity(account, isMe).catch(() => {});
    for (const button of buttons) button.disabled = false;
    // Now other games are the player's.
    if (isMe) refresh();
    await ask();
  };

  const [yes, no] = buttons;
  yes.addEventListener('click', () => answer(true));
  no.addEventListener('click', () => answer(false));
  onStatus(({ running }, scanEnded) => {
    if (scanEnded || (!asked && !running)) void ask();
  });
}
