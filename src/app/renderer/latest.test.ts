import { beforeEach, expect, test } from 'vitest';
import { type Latest, latest } from './latest';

let drawn: unknown[] = [];
beforeEach(() => {
  drawn = [];
});
const draw = (value: unknown) => void drawn.push(value);

/** A request that answers when the test says so. */
function slow() {
  let answer: (value: unknown) => void = () => {};
  let fail: (error: Error) => void = () => {};
  const answered = new Promise<unknown>((resolve, reject) => {
    answer = resolve;
    fail = reject;
  });
  return { request: () => answered, answer, fail };
}

test('a push beats the slower answer to an older question', async () => {
  const live = latest(draw);
  const question = slow();
  const asked = live.ask(question.request);
  live.take('pushed');
  question.answer('old');
  await asked;
  expect(drawn).toEqual(['pushed']);
});

test('only the latest question is drawn, whichever answer comes first', async () => {
  const live = latest(draw);
  const [first, second] = [slow(), slow()];
  const asked = [live.ask(first.request), live.ask(second.request)];
  second.answer('new');
  first.answer('old');
  await Promise.all(asked);
  expect(drawn).toEqual(['new']);
});

test('a busy answer is asked for again until something newer makes it pointless', async () => {
  const answers: unknown[] = [{ busy: true }, { busy: true }, 'ready'];
  await latest(draw, async () => {}).ask(async () => answers.shift());
  expect(drawn).toEqual(['ready']);

  let asked = 0;
  const live: Latest<unknown> = latest(draw, async () => live.drop());
  await live.ask(async () => {
    asked += 1;
    return { busy: true };
  });
  expect(asked).toBe(1);
});

test('a failure counts only for the latest question', async () => {
  const live = latest(draw);
  const [first, second] = [slow(), slow()];
  const outdated = live.ask(first.request);
  const current = live.ask(second.request);
  first.fail(new Error('old'));
  second.fail(new Error('new'));
  await outdated;
  await expect(current).rejects.toThrow('new');
});
