// Judging what a page sent: a payload is as it should be, or its request is refused.
import { isObject } from '../../shared/json';

/** Its message is short and may be shown to the player. */
export class IpcInputError extends Error {}

/** For requests that come without a payload. */
export function expectNothing(payload: unknown): void {
  if (payload !== undefined) throw new IpcInputError('Unexpected argument');
}

/** The payload's fields. With `known`, any other field is refused too. */
export function fieldsOf(
  payload: unknown,
  refusal: string,
  known?: readonly string[],
): Record<string, unknown> {
  const isValid = isObject(payload) && (!known || Object.keys(payload).every(key => known.includes(key)));
  return accept(isValid, payload, refusal);
}

/** `value`, whose type the caller has just made sure of. */
export function accept<Checked>(isValid: boolean, value: unknown, refusal: string): Checked {
  if (!isValid) throw new IpcInputError(refusal);
  return value as Checked;
}
