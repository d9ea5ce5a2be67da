import { expect, it } from 'vitest';
import { identityKey } from './identity-key';

it.each([
  ['Steam|76561190000000001|0', 'Steam:76561190000000001'],
  ['Epic|0A1B2C|0', 'Epic:0a1b2c'],
  [' 76561190000000001 ', 'Steam:76561190000000001'],
  ['0A1B2C3D4E5F60718293A4B5C6D7E8F9', 'Epic:0a1b2c3d4e5f60718293a4b5c6d7e8f9'],
  ['|7', '|7'],
  ['Somebody', 'Somebody'],
])('names the account %s by the key %s', (primaryId, key) => {
  expect(identityKey(primaryId)).toBe(key);
});
