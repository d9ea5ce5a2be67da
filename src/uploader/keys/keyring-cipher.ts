// Protects the key with the keyring of a Linux desktop.
import { isLinux } from '../../shared/platform';
import { KeyringRefusedError, type TokenCipher, TokenCipherError } from './token-cipher';

/** Electron's `safeStorage`. */
export interface SecretStorage {
  isEncryptionAvailable(): boolean;
  getSelectedStorageBackend(): string;
  encryptString(text: string): Buffer;
  decryptString(bytes: Buffer): string;
}

/** Without one of these, the storage only scrambles a text with a password that everyone knows. */
const KNOWN_KEYRINGS = ['gnome_libsecret', 'kwallet', 'kwallet5', 'kwallet6'];

export function safeStorageCipher(storage: SecretStorage, platform?: NodeJS.Platform): TokenCipher {
  const needKeyring = () => {
    if (keyringProtects(storage, platform)) return;
    throw new TokenCipherError(
      "There's no keyring to keep your key safe on this PC, so it wasn't saved.",
      'unavailable',
    );
  };
  return {
    sessionOnly: () => !keyringProtects(storage, platform),
    async protect(key) {
      needKeyring();
      try {
        return storage.encryptString(key).toString('base64');
      } catch {
        throw new KeyringRefusedError();
      }
    },
    async unprotect(blob) {
      needKeyring();
      try {
        if (!/^[A-Za-z\d+/]+={0,2}$/.test(blob.trim())) throw new Error('This is no protected key.');
        return storage.decryptString(Buffer.from(blob, 'base64'));
      } catch {
        throw new TokenCipherError("Your key couldn't be read with this PC's keyring.");
      }
    },
  };
}

/** Whether a secret is safe in the storage. Asked anew each time, as a keyring can appear while the app runs. */
function keyringProtects(storage: SecretStorage, platform?: NodeJS.Platform): boolean {
  try {
    if (!storage.isEncryptionAvailable()) return false;
    return !isLinux(platform) || KNOWN_KEYRINGS.includes(storage.getSelectedStorageBackend());
  } catch {
    return false;
  }
}
