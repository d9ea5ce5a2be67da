// The sidebar asks about an account that is in most of the games: "Is marlowfox you?"
import { byId, setEnabled } from '../dom';
import type { AnalysisFrame } from './analysis-frame';

export function initIdentityQuestion({ bridge, onStatus, refresh }: AnalysisFrame): void {
  const buttons = ['identity-yes', 'identity-no'].map(id => byId<HTMLButtonElement>(id));
  let account = '';
  let askedOf = '';

  const ask = async () => {
    const question = await bridge.proposeIdentity().catch(() => null);
    account = question?.key ?? '';
    byId('identity-prompt').hidden = !question;
    byId('identity-prompt-text').textContent = question?.text ?? '';
  };
  const answer = async (isMe: boolean) => {
    if (!account) return;
    for (const button of buttons) setEnabled(button, false);
    await bridge.answerIdentity(account, isMe).catch(() => {});
    for (const button of buttons) setEnabled(button, true);
    // Now other games are the player's.
    if (isMe) refresh();
    await ask();
    const active = document.activeElement;
    const hadFocus = active === document.body || buttons.some(button => button === active);
    if (!account && hadFocus) byId('library-refresh').focus();
  };

  const [yes, no] = buttons;
  yes.addEventListener('click', () => answer(true));
  no.addEventListener('click', () => answer(false));
  // A match that was recorded live counts too, and no scan finds those.
  onStatus(({ analyzed, otherMatches, running }, scanEnded) => {
    const games = `${analyzed} ${otherMatches}`;
    if (running || (games === askedOf && !scanEnded)) return;
    askedOf = games;
    void ask();
  });
}
