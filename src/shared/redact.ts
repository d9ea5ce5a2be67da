// Masking secrets in texts that are logged, shown or shared.

/** Shorter texts are too common to be masked: hiding them would garble the log and protect nothing. */
const MIN_SECRET_LENGTH = 4;

export function redact(text: string, secrets: readonly string[]): string {
  return secrets
    .filter(secret => secret.length >= MIN_SECRET_LENGTH)
    .sort((a, b) => b.length - a.length) // or the end of a long secret stays when a short one begins it
    .reduce((masked, secret) => masked.replaceAll(secret, '[REDACTED]'), text);
}
