// The settings file of the shared store, ".env": one KEY=value a line, written by the app and by hand.

/** Reads a text however an editor saved it: Windows' own once wrote UTF-16. */
export function decodeText(bytes: Buffer): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return bytes.subarray(2).toString('utf16le');
  if (bytes[0] === 0xfe && bytes[1] === 0xff) {
    return Buffer.from(bytes.subarray(2)).swap16().toString('utf16le');
  }
  if (bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf) return bytes.subarray(3).toString('utf8');
  return bytes.toString(looksLikeUtf16(bytes) ? 'utf16le' : 'utf8');
}

/** Plain words in UTF-16 have a zero in every second byte. */
function looksLikeUtf16(bytes: Buffer): boolean {
  if (bytes.length < 4 || bytes.length % 2 !== 0) return false;
  const zeros = bytes.filter((byte, index) => index % 2 === 1 && byte === 0).length;
  return zeros > (bytes.length / 2) * 0.9;
}

export function parseDotEnv(text: string): Map<string, string> {
  const settings = new Map<string, string>();
  for (const line of text.split(/\r?\n/).map(line => line.trim())) {
    const equals = line.indexOf('=');
    if (line.startsWith('#') || equals < 1) continue;
    const key = line
      .slice(0, equals)
      .trim()
      .replace(/^export\s+/, '');
    settings.set(key, unquoted(line.slice(equals + 1).trim()));
  }
  return settings;
}

function unquoted(value: string): string {
  if (/^["']/.test(value) && value.endsWith(value[0])) return value.slice(1, -1);
  const comment = value.indexOf(' #');
  return comment < 0 ? value : value.slice(0, comment).trim();
}

/**
 * The text with one setting changed, in the place of its first line or at the end. Lines of the settings in
 * `alsoReplace` go too; everything else stays as it is.
 */
export function setEnvValue(text: string, key: string, value: string, alsoReplace: string[] = []): string {
  if (/[\r\n]/.test(value)) throw new Error(`${key} cannot contain line breaks`);
  const needsQuotes = /^["'\s]|["'\s]$|\s#/.test(value);
  const newLine = `${key}=${needsQuotes ? `"${value}"` : value}`;
  const assigns = new RegExp(`^\\s*(export\\s+)?(${[key, ...alsoReplace].join('|')})\\s*=`);

  const lineEnd = text.includes('\r\n') ? '\r\n' : '\n';
  const lines = text.split(/\r?\n/);
  if (lines.at(-1) === '') lines.pop();
  const place = lines.findIndex(line => assigns.test(line));
  const changed = lines.flatMap((line, index) => {
    if (index === place) return newLine;
    return assigns.test(line) ? [] : line;
  });
  if (place < 0) changed.push(newLine);
  return changed.map(line => line + lineEnd).join('');
}
