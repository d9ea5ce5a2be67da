// The permission to change the game's map folder: how it stands, and whether it can be undone.
import type { CustomMapsStatus } from '../../../custom-maps/custom-maps-status';
import { isBusy } from '../../../custom-maps/swap/swap-journal';
import { BLOCKED, gameRefusal, NOT_ADMIN, NOT_WRITABLE, type Offer, UNLOAD_FIRST, unless } from './refusals';

export const NOT_ADMIN_HELP =
  'An administrator can also install Rocket League through the Epic Games Launcher into a folder your account can write to.';
const ASK_LATER = 'Veldane will ask for permission once on the first load.';
export const GRANTED = 'Veldane has permission to change the map folder.';
export const NOT_EXACT =
  "Veldane removed its permission, but the map folder's permissions don't match the copy saved before the grant. Check them, or use Verify in your launcher.";

/** Several texts send the player to the button "Choose folder", which then stands beside them. */
export function namesFolderButton(text: string): boolean {
  return /choose (the )?folder/i.test(text);
}

/** The permission is on the folder, and writing there fails all the same. */
export function unconfirmedLine(status: CustomMapsStatus): string {
  return isBusy(status)
    ? "Veldane can't write to the map folder, so it can't unload the map yet. Choose Allow to give Veldane permission again."
    : "Veldane's permission is on the map folder, but Veldane hasn't confirmed it can write there yet. Use Undo the grant to remove it.";
}

export function accessLine(status: CustomMapsStatus): string {
  switch (status.access) {
    case 'writable':
    case 'granted':
      return 'Veldane can change the map folder.';
    case 'needs-grant':
      return ASK_LATER;
    case 'unconfirmed':
      return unconfirmedLine(status);
    case 'not-writable':
      return NOT_WRITABLE;
    case 'not-admin':
      return NOT_ADMIN;
    case 'blocked':
      return BLOCKED;
  }
}

type Elsewhere = NonNullable<CustomMapsStatus['grantElsewhere']>;

/** The permission was given for another copy of the game. */
export function elsewhereLine({ platform, root, state }: Elsewhere): string {
  switch (state) {
    case 'switch': {
      const copy = platform
        ? `your ${platform === 'epic' ? 'Epic' : 'Steam'} copy of Rocket League`
        : 'the Rocket League copy';
      return `Veldane's permission is on ${copy} at ${root}. Switch to that copy to undo it.`;
    }
    case 'not-listed':
      return `Veldane's permission is on the Rocket League copy at ${root}, which Veldane isn't listing now. Use Choose folder to pick it, then undo it there.`;
    case 'gone':
      return `The Rocket League copy at ${root} is gone, and its permission went with its folder. Use Undo the grant to clear Veldane's record of it.`;
    case 'unreachable':
      return `Veldane can't reach the Rocket League copy at ${root}. Connect its drive, then switch to that copy to undo the permission.`;
  }
}

export interface PermissionSetting {
  line: string;
  undo: Offer;
}

/** Only Windows asks for a permission. */
export function permissionSetting(status: CustomMapsStatus): PermissionSetting | undefined {
  if (!status.install || status.os !== 'windows') return undefined;
  const { access, grant, grantElsewhere } = status;
  const elsewhere = grantElsewhere && elsewhereLine(grantElsewhere);
  const canUndo = access === 'granted' || grant !== undefined || grantElsewhere?.state === 'gone';
  const refusal = isBusy(status) ? UNLOAD_FIRST : gameRefusal(status);
  return {
    line: elsewhere ?? settingLine(status),
    // Where the permission is on another copy, the line says why it can't be undone here.
    undo: canUndo ? unless(refusal) : { disabled: true, ...(elsewhere && refusal && { reason: refusal }) },
  };
}

function settingLine(status: CustomMapsStatus): string {
  const { access, aclRestore } = status;
  switch (access) {
    case 'granted':
      return GRANTED;
    case 'not-admin':
    case 'blocked':
    case 'unconfirmed':
      return accessLine(status);
    default:
      if (aclRestore) return NOT_EXACT;
      return access === 'writable'
        ? 'Veldane can already change the map folder; no permission is needed.'
        : ASK_LATER;
  }
}
