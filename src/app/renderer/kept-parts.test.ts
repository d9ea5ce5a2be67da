import { expect, test } from 'vitest';
import { keptParts } from './kept-parts';

test('a part stays the same element until what it shows changes, or it was gone for a while', () => {
  const draw = keptParts();
  let built = 0;
  const elementFor = (shown?: object) => {
    let element: unknown;
    draw(keep => {
      if (shown) element = keep('plan', shown, () => ({ build: ++built }) as unknown as HTMLElement);
    });
    return element;
  };
  const first = elementFor({ done: 3 });
  expect(elementFor({ done: 3 })).toBe(first);
  const second = elementFor({ done: 4 });
  expect(second).not.toBe(first);
  elementFor();
  expect(elementFor({ done: 4 })).not.toBe(second);
});
