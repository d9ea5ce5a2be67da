// Which key and button save a replay in the game, and how to tell the player.
import { isOneOf, isText } from '../shared/checks';
import { asObject } from '../shared/json';
import { settlesWithin } from '../shared/settles-within';
import { ALL_LABELS } from './input-labels';

/** Something for the keyboard, and the same for the controller. */
interface Sides<Value> {
  keyboard: Value;
  controller: Value;
}

const ORIGINS = ['player-set', 'game-default', 'built-in-default'] as const;
type Origin = (typeof ORIGINS)[number];

/** The labels of the key and the button, such as "Backspace" and "LB or RB"; null when none is bound. */
export interface SaveBinding extends Sides<string | null> {
  source: Sides<Origin>;
  freshness: {
    /** When the binding was read. */
    asOf: string | null;
    /** The game may have another binding by now. */
    mayBeStale: Sides<boolean>;
    recheckSuggested: boolean;
  };
}

/** How the game comes. */
export const BUILT_IN_BINDING: SaveBinding = {
  keyboard: 'Backspace',
  controller: 'View',
  source: { keyboard: 'built-in-default', controller: 'built-in-default' },
  freshness: { asOf: null, mayBeStale: { keyboard: true, controller: true }, recheckSuggested: false },
};

/** Somebody who knows the player's binding. The answer is checked, so it may be anything. */
export interface BindingSource {
  getSaveBinding: () => Promise<unknown>;
}

export const BUILT_IN_SOURCE: BindingSource = { getSaveBinding: async () => BUILT_IN_BINDING };

const SOURCE_WAIT_MS = 2000;

/** The built-in binding stands in for a source that fails, is slow or makes no sense. */
export async function readSaveBinding(source: BindingSource): Promise<SaveBinding> {
  let answer: unknown;
  const read = async () => {
    answer = await source.getSaveBinding();
  };
  await settlesWithin(SOURCE_WAIT_MS, read()).catch(() => {});
  return validBinding(answer);
}

/** All or nothing: half a binding would tell the player a wrong key. */
export function validBinding(value: unknown): SaveBinding {
  const { keyboard, controller, source, freshness } = asObject(value);
  const { asOf, mayBeStale, recheckSuggested } = asObject(freshness);
  const origins = asObject(source);
  const stale = asObject(mayBeStale);
  const isValid =
    isButton(keyboard, 1) &&
    isButton(controller, 2) &&
    isOneOf(origins.keyboard, ORIGINS) &&
    isOneOf(origins.controller, ORIGINS) &&
    [stale.keyboard, stale.controller, recheckSuggested].every(flag => typeof flag === 'boolean') &&
    (asOf === null || isText(asOf, 40));
  if (!isValid) return BUILT_IN_BINDING;
  return {
    keyboard,
    controller,
    source: { keyboard: origins.keyboard, controller: origins.controller },
    freshness: {
      asOf,
      mayBeStale: { keyboard: stale.keyboard, controller: stale.controller },
      recheckSuggested,
    },
  } as SaveBinding;
}

function isButton(value: unknown, most: number): value is string | null {
  if (value === null) return true;
  const labels = typeof value === 'string' ? value.split(' or ') : [];
  return labels.length > 0 && labels.length <= most && labels.every(label => ALL_LABELS.has(label));
}

const DEFAULT_SUFFIX = ' (by default)';

/** Such as "Backspace / View (by default)", or null when nothing is bound. */
export function saveKeyText(binding: SaveBinding, { suffix = true } = {}): string | null {
  const { mayBeStale } = binding.freshness;
  const sides = boundSides(binding).map(side => ({ label: binding[side], isDoubtful: mayBeStale[side] }));
  if (sides.length === 0) return null;
  if (sides[0].label === sides[1]?.label) sides.pop();
  const isAllDoubtful = sides.every(({ isDoubtful }) => isDoubtful);
  const keys = sides.map(({ label, isDoubtful }) =>
    suffix && isDoubtful && !isAllDoubtful ? label + DEFAULT_SUFFIX : label,
  );
  return keys.join(' / ') + (suffix && isAllDoubtful ? DEFAULT_SUFFIX : '');
}

/** Such as "Save Replay: Backspace / View (Rocket League's defaults)." */
export function bindingLine(binding: SaveBinding): string {
  const sides = boundSides(binding);
  const isPlayers = (side: keyof Sides<unknown>) => binding.source[side] === 'player-set';
  const keys = sides.map(side => binding[side]).join(' / ');
  if (sides.length === 0) return 'Save Replay: no keys set.';
  if (sides.every(isPlayers)) return `Save Replay: ${keys}, set by you.`;
  if (sides.some(isPlayers)) {
    const told = sides.map(
      side => `${binding[side]} (${isPlayers(side) ? 'you set this' : "Rocket League's default"})`,
    );
    return `Save Replay: ${told.join(' · ')}.`;
  }
  return `Save Replay: ${keys} (Rocket League's default${sides.length > 1 ? 's' : ''}).`;
}

function boundSides(binding: SaveBinding) {
  return (['keyboard', 'controller'] as const).filter(side => binding[side] !== null);
}
