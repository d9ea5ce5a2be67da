// Errors as the log and bug reports show them.

/** What an error says, with its stack when it has one. */
export function errorText(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  return error.stack || `${error.name}: ${error.message}`;
}
