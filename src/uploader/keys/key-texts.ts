// What the player reads when a key can't be saved or read.

export const WINDOWS_TEXTS = {
  reenter:
    "Your ballchasing key needs to be entered again: this Windows account can't read the saved one (it was saved by another Windows user, or before Windows was reset).",
  helper:
    "Windows blocked or stopped the helper Veldane uses to read your encrypted ballchasing key, so uploads can't start. Your key is kept. Restart the app to try again; on a work or school PC, ask its administrator to allow Windows PowerShell.",
  saveBlocked:
    "Windows blocked or stopped the helper Veldane uses to encrypt your key, so it wasn't saved. On a work or school PC, ask its administrator to allow Windows PowerShell.",
  saveRefused:
    "Your key couldn't be encrypted for your Windows account, so it wasn't saved. Please try again.",
};

export const LINUX_TEXTS = {
  reenter:
    "Your ballchasing key needs to be entered again: your keyring (GNOME Keyring or KWallet) can't read the saved one (it is locked or missing, or the key was saved with another keyring). Unlock the keyring and set the key again.",
  helper:
    "Your keyring (GNOME Keyring or KWallet) is locked or missing, so the saved ballchasing key can't be read and uploads can't start. Your key is kept. Unlock the keyring and set the key again, or paste it in the Ballchasing key field for this session.",
};
