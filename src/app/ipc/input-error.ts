// Refusing what a page sent.

/** Its message is short and may be shown to the player. */
export class IpcInputError extends Error {}

/** For requests that come without a payload. */
export function expectNothing(payload: unknown): void {
  if (payload !== undefined) throw new IpcInputError('Unexpected argument');
}
