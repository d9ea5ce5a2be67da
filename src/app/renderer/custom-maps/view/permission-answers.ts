// What came of asking for the permission to change the game's map folder, or of giving it back.
import type { ChangeAnswer, GrantPlace } from '../../../custom-maps/custom-maps-status';
import { elsewhereLine, GRANTED, NOT_ADMIN_HELP, NOT_EXACT } from './permission';
import { BLOCKED, NOT_ADMIN, UNLOAD_FIRST } from './refusals';

export function grantMessage(answer: ChangeAnswer): string {
  if (!answer.ok) return failureMessage(answer);
  return answer.note === 'not-confirmed'
    ? "Windows changed the map folder's permission, but Veldane couldn't confirm it can write there yet. Use Undo the grant to put it back."
    : GRANTED;
}

export function ungrantMessage(answer: ChangeAnswer): string {
  if (!answer.ok) return failureMessage(answer);
  const { forgottenRoot, note } = answer;
  if (note === 'forgotten' && forgottenRoot) {
    return `The Rocket League copy at ${forgottenRoot} is gone, and its permission went with its folder. Veldane has cleared its record.`;
  }
  return note === 'not-exact' ? NOT_EXACT : "The map folder's permissions are back as they were.";
}

const GRANT_PLACES: GrantPlace[] = ['switch', 'not-listed', 'unreachable', 'gone'];

const FAILED =
  "The permission change didn't finish, so nothing changed. Try again, or use Verify in your launcher.";

const FAILURES: Partial<Record<string, string>> = {
  'no-grant': 'Veldane has no permission recorded to undo.',
  declined: "Windows didn't allow it, so nothing changed. Choose Allow again when you're ready.",
  'not-admin': `${NOT_ADMIN} ${NOT_ADMIN_HELP}`,
  blocked: BLOCKED,
  'sid-mismatch': 'Only the account that is signed in to Windows can allow this.',
  'bad-root':
    "Veldane couldn't confirm that this is Rocket League's own folder, so nothing changed. Choose the folder again, or use Verify in your launcher.",
  'root-owned-by-grantee':
    'This copy of Rocket League belongs to your account, so Veldane changed nothing. Veldane gives permission only on a folder your account does not own.',
  loaded: UNLOAD_FIRST,
};

function failureMessage({ error, reason, status }: Extract<ChangeAnswer, { ok: false }>): string {
  const { grant, grantElsewhere } = status;
  if (error === 'other-install' && grantElsewhere) {
    const state = GRANT_PLACES.find(place => place === reason) ?? 'unreachable';
    return elsewhereLine({ ...grantElsewhere, state });
  }
  if (error === 'already-named') {
    return grant
      ? "Veldane's permission is on the map folder, but something else stops Veldane writing there. Use Verify in your launcher to put the original arena back, then use Undo the grant."
      : "Your account already has its own permission entry on the map folder, and something else stops Veldane writing there. A grant won't fix that: check the folder's permissions, or use Verify in your launcher.";
  }
  if (error === 'failed' && reason === 'helper-blocked') {
    return 'Windows blocked or stopped the helper that Veldane asks for permission with, so nothing changed. On a work or school PC, ask its administrator to allow Windows PowerShell.';
  }
  if (error === 'failed' && reason === 'still-named') {
    return "Veldane's permission is still on the map folder. Try Undo the grant again.";
  }
  if (error === 'failed' && reason === 'not-read-back') {
    return "Windows may have removed Veldane's permission, but Veldane couldn't check. Try Undo the grant again.";
  }
  return FAILURES[error] ?? FAILED;
}
