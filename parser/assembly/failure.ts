// The first thing that went wrong in a parse. The language has no exceptions: readers that fail leave
// a reason here and answer zeros, and every loop asks `failed()` before it goes on.

let reason: string = '';

export function failed(): bool {
  return reason.length > 0;
}

export function failureReason(): string {
  return reason;
}

export function fail(why: string): void {
  if (reason.length === 0) reason = why;
}

export function forgetFailure(): void {
  reason = '';
}

/** Says before the reason where in the replay it was met. */
export function failedIn(place: string): void {
  reason = `${place}: ${reason}`;
}
