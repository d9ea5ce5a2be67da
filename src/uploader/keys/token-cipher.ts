// Turning the player's Ballchasing key into a text that only the same user on the same computer can turn back.

/** A longer key could not be read back. */
export const MAX_KEY_LENGTH = 512;

export interface TokenCipher {
  /** Both fail with a `TokenCipherError`. */
  protect(key: string): Promise<string>;
  unprotect(blob: string): Promise<string>;
  /** Whether a key can only be kept until the app quits. */
  sessionOnly?(): boolean;
}

/** Its message is meant for the player. */
export class TokenCipherError extends Error {
  override name = 'TokenCipherError';

  constructor(
    message: string,
    /** "unavailable" when the protection could not run at all. */
    readonly reason: 'refused' | 'unavailable' = 'refused',
  ) {
    super(message);
  }
}

export class KeyringRefusedError extends TokenCipherError {
  override name = 'KeyringRefusedError';

  constructor() {
    super(
      'Your keyring is locked or refused the save. Unlock it (GNOME Keyring or KWallet) and set the key again to keep it.',
    );
  }
}
