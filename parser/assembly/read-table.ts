// Turns the text of a table, a key and a value on each line, into a map.

const SPACE = 0x20;
const LINE_END = 0x0a;

export function readTable(text: string): Map<string, string> {
  const table = new Map<string, string>();
  let keyStart = 1;
  let keyEnd = 1;
  for (let i = 1; i < text.length; i++) {
    const character = text.charCodeAt(i);
    if (character === SPACE) {
      keyEnd = i;
    } else if (character === LINE_END) {
      table.set(text.substring(keyStart, keyEnd), text.substring(keyEnd + 1, i));
      keyStart = i + 1;
    }
  }
  return table;
}
