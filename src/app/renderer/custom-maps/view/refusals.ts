// Why something on the Custom maps page can't be done just now.
import type { CustomMapsStatus } from '../../../custom-maps/custom-maps-status';

/** Whether a control can be used. The reason is left out where it is plain to see. */
export interface Offer {
  disabled: boolean;
  reason?: string;
}

export const UNLOAD_FIRST = 'Unload the map first.';
export const REPAIR_FIRST = 'Repair first: the arena file is not what Veldane expects.';
export const NO_INSTALL = 'Veldane needs to find Rocket League first.';
export const NOT_ADMIN = 'Custom maps need an administrator account on this PC.';
export const NOT_WRITABLE = "Veldane can't write to the game's map folder. Check that folder's permissions.";
export const BLOCKED =
  "Veldane can't change the game's map folder, even though your account is an administrator. Check the folder's permissions.";

export function unless(reason: string | undefined): Offer {
  return reason === undefined ? { disabled: false } : { disabled: true, reason };
}

/** The game's files change only while it is closed. */
export function gameRefusal({ game, gameCheckFailed }: CustomMapsStatus): string | undefined {
  if (gameCheckFailed) return "Veldane can't tell whether Rocket League is running. Try again in a moment.";
  return game === 'not-running' ? undefined : 'Close Rocket League first.';
}

/** Why nothing can be put into the game's folder. */
export function writeRefusal(status: CustomMapsStatus): string | undefined {
  if (!status.install) return NO_INSTALL;
  return gameRefusal(status) ?? FOLDER_REFUSALS[status.access];
}

const FOLDER_REFUSALS: Partial<Record<CustomMapsStatus['access'], string>> = {
  'not-writable': "Veldane can't write to the game's map folder.",
  'not-admin': NOT_ADMIN,
  blocked: BLOCKED,
};
