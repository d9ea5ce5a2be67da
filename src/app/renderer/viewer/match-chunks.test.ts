import { beforeEach, expect, test, vi } from 'vitest';
import { type ChunkAnswer, MatchChunks } from './match-chunks';

interface Minute {
  name: string;
}

const MATCH = { firstT: 0, lastT: 400 };
/** What is asked for, each with the way to answer it. */
let asked: { window: [number, number]; answer: (answer: ChunkAnswer<Minute> | Error) => Promise<void> }[];
let news: string[];
let chunks: MatchChunks<Minute>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  asked = [];
  news = [];
  const request = (startT: number, endT: number) =>
    new Promise<ChunkAnswer<Minute>>((resolve, reject) => {
      const answer = async (answer: ChunkAnswer<Minute> | Error) => {
        if (answer instanceof Error) reject(answer);
        else resolve(answer);
        await vi.advanceTimersByTimeAsync(0);
      };
      asked.push({ window: [startT, endT], answer });
    });
  chunks = new MatchChunks('replay', request, {
    onChunk: () => news.push('chunk'),
    onTrouble: text => news.push(text),
  });
});

const windows = () => asked.map(({ window }) => window);

test('asks for the minute of a time, and near its end for the next one too', async () => {
  const first = chunks.load(75, MATCH);
  expect(windows()).toEqual([[60, 120.1]]);
  expect(chunks.at(75, MATCH)).toBeUndefined();
  await asked[0].answer({ name: 'second' });
  expect(await first).toEqual({ name: 'second' });
  expect([60, 119.9, 120].map(t => chunks.at(t, MATCH)?.name)).toEqual(['second', 'second', undefined]);

  await chunks.load(115, MATCH);
  expect(windows().slice(1)).toEqual([[120, 180.1]]);
  // The last one reaches over the match's end, so that its last frame is in it.
  void chunks.load(400, MATCH);
  expect(windows().at(-1)).toEqual([360, 400.1]);
});

test('asks once however often a picture needs what is missing, and waits before it asks again', async () => {
  for (let picture = 0; picture < 3; picture++) void chunks.load(0, MATCH);
  await asked[0].answer({ busy: true });
  void chunks.load(0, MATCH);
  expect(asked).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(500);
  expect(asked).toHaveLength(2);

  await asked[1].answer({ unavailable: 'The replay is gone.' });
  expect(await chunks.load(0, MATCH)).toBeUndefined();
  await vi.advanceTimersByTimeAsync(499);
  void chunks.load(0, MATCH);
  expect(asked).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(1);
  void chunks.load(0, MATCH);
  await asked[2].answer(new Error('no answer'));
  expect(news).toEqual(['The replay is gone.', "Couldn't load the replay."]);
});

test('holds four minutes and lets go the one that was not needed for longest', async () => {
  for (const [index, t] of [0, 60, 120, 180].entries()) {
    void chunks.load(t, MATCH);
    await asked[index].answer({ name: `at ${t}` });
  }
  await chunks.load(0, MATCH);
  // Only a look at it.
  chunks.at(60, MATCH);
  void chunks.load(240, MATCH);
  await asked[4].answer({ name: 'at 240' });
  const held = [0, 60, 120, 180, 240].filter(t => chunks.at(t, MATCH));
  expect(held).toEqual([0, 120, 180, 240]);
});

test('drops every answer once the viewer has closed, and asks no more', async () => {
  void chunks.load(0, MATCH);
  void chunks.load(60, MATCH);
  chunks.close();
  await asked[0].answer({ name: 'late' });
  await asked[1].answer({ busy: true });
  await vi.advanceTimersByTimeAsync(1000);
  expect([news, chunks.windows, asked.length]).toEqual([[], [], 2]);
});
