// What the key card says: why a Ballchasing key is needed, or what is wrong with the one that was saved.
import { BALLCHASING } from '../../../../shared/addresses';
import type { UploaderState } from '../../../../uploader/uploader-state';

type KeyState = Pick<UploaderState, 'connection' | 'token'>;

/** The site's name, such as "ballchasing.com". */
export const SITE = new URL(BALLCHASING).host;

const LINUX_REASONS = {
  helperBlocked:
    "Veldane couldn't read your encrypted key: your keyring (GNOME Keyring or KWallet) is locked or missing, so uploads can't start. Your key is kept. Unlock the keyring and set the key again below.",
  unreadable:
    "Your ballchasing key needs to be entered again. Your desktop keyring can't read the saved one (it was saved by another user, or the keyring was reset). Paste it below; your settings and upload history are kept.",
};
const WINDOWS_REASONS = {
  helperBlocked:
    "Windows blocked or stopped the helper Veldane uses to read your encrypted key, so uploads can't start. Your key is kept. Restart the app to try again; on a work or school PC, ask its administrator to allow Windows PowerShell.",
  unreadable:
    "Your ballchasing key needs to be entered again. This Windows account can't read the saved one (it was saved by another Windows user, or before Windows was reset). Paste it below; your settings and upload history are kept.",
};

export function setupTitle({ connection, token }: KeyState): string {
  if (connection === 'unauthorized') return 'Your Ballchasing key needs updating';
  if (connection === 'invalid_token') {
    return token.helperBlocked
      ? "Your Ballchasing key can't be read right now"
      : 'Please enter your Ballchasing key again';
  }
  return token.configured ? 'Change your Ballchasing key' : 'Connect to Ballchasing';
}

/** Empty when the reason says it all. */
export function setupIntro({ connection, token }: KeyState): string {
  if (connection === 'unauthorized' || connection === 'invalid_token') return '';
  return token.configured
    ? 'A key is already saved ✓. To use a different key, paste it below.'
    : 'To upload your replays, this app needs your Ballchasing API key. You only have to do this once.';
}

export function setupReason({ connection, token }: KeyState, os: string): string {
  if (connection === 'unauthorized') {
    return `Ballchasing rejected your saved key — paste a new one below. (This happens if you generated a new key on ${SITE}. Your replays are waiting and will upload once the new key is saved.)`;
  }
  if (connection !== 'invalid_token') return '';
  const reasons = os === 'linux' ? LINUX_REASONS : WINDOWS_REASONS;
  if (token.helperBlocked) return reasons.helperBlocked;
  if (token.unreadable) return reasons.unreadable;
  return "The saved key looks damaged, so it can't be used — paste it again below.";
}

export function keySummary({ token }: Pick<KeyState, 'token'>): string {
  if (token.sessionOnly) {
    return 'Key in use for this session only. To keep it, install or unlock a keyring (GNOME Keyring or KWallet).';
  }
  return token.configured ? 'Key saved ✓' : 'Not set';
}
