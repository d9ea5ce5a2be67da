// Settings that the main process keeps. It may refuse one, and the player must not think that it was saved.
import { byId } from './dom';

/** Saves a setting. When that fails, the line with that id says why, and the answer is false. */
export async function saveSetting(errorLine: string, save: () => Promise<unknown>): Promise<boolean> {
  const line = byId(errorLine);
  line.hidden = true;
  try {
    await save();
    return true;
  } catch (error) {
    line.textContent = settingFailed(error as Error);
    line.hidden = false;
    return false;
  }
}

/** The main process may give its reason as a sentence of its own. */
export function settingFailed({ message }: Error): string {
  return message.endsWith('.') ? message : `Couldn't save this setting (${message}). Try again.`;
}
