import { expect, test } from 'vitest';
import { JsonStream, parseMessage } from './message-stream';

test('messages come out whole, however the stream was cut', () => {
  const messages = [{ Event: 'a', Data: { text: '}]"\\{ü' } }, { Event: 'b' }];
  const text = `\uFEFF${messages.map(message => JSON.stringify(message)).join('\n\0')} `;
  expect(new JsonStream().push(text)).toEqual(messages);
  for (const size of [1, 2, 7]) {
    const stream = new JsonStream();
    const pieces = text.match(new RegExp(`[^]{1,${size}}`, 'g'))!;
    expect(pieces.flatMap(piece => stream.push(piece))).toEqual(messages);
  }
});

test.each([
  ['{"Event":"a"}x', 'Unexpected data between messages'],
  ['[{}]', 'Unexpected data between messages'],
  ['{"Event":"a"]', 'Malformed message'],
])('%s is not what the game sends', (text, error) => {
  expect(() => new JsonStream().push(text)).toThrow(error);
});

test('a message that grows without end is refused before it ends', () => {
  const padded = (chars: number) => `{"a":"${'x'.repeat(chars - 7)}"`;
  const stream = new JsonStream();
  stream.push(padded(1_048_576));
  expect(stream.push('}')).toHaveLength(1);
  expect(() => stream.push(padded(1_048_577))).toThrow('Message too large');
  expect(() => new JsonStream().push(`${padded(1_048_577)}}`)).toThrow('Message too large');
});

test.each([
  [
    { Event: 'UpdateState', Data: '{"Game":{}}' },
    { event: 'UpdateState', data: { Game: {} } },
  ],
  [
    { Event: 'x'.repeat(100), Data: [1] },
    { event: 'x'.repeat(64), data: {} },
  ],
  [{ Event: 'a' }, { event: 'a', data: {} }],
  [{ Event: 'a', Data: '{"Game"' }, undefined],
  [{ Event: '' }, undefined],
  [{ Event: 7 }, undefined],
  [[{ Event: 'a' }], undefined],
])('%j is taken as %j', (sent, message) => {
  expect(parseMessage(sent)).toEqual(message);
});
