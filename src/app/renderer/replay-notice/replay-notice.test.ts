import { expect, test } from 'vitest';
import { replayNotice, shortPaths } from './replay-notice';

const EMPTY = { analyzed: 0, replays: 'empty' } as const;
const chosen: Parameters<typeof replayNotice>[1] = {
  connection: 'connected',
  replayDir: 'D:\\Mine',
  replayDirAuto: false,
  replayLookedIn: ['D:\\Mine'],
  replayFoundElsewhere: 'C:\\RL\\Demos',
};

test('a player whose chosen folder is empty is offered the one with their replays', () => {
  expect(replayNotice(EMPTY, chosen)).toMatchObject({
    text: 'The replay folder you chose has no replays in it:',
    folders: ['D:\\Mine'],
    found: 'C:\\RL\\Demos',
  });
});

test('nothing is offered that only the other app can change', () => {
  const notice = replayNotice(EMPTY, { ...chosen, connection: 'other_app' });
  expect(notice.isElsewhere).toBe(true);
  expect(notice).not.toHaveProperty('found');
});

test.each([
  [
    ['D:\\RL\\TAGame\\DemosEpic', 'D:\\RL\\TAGame\\Demos'],
    ['…\\TAGame\\DemosEpic', '…\\TAGame\\Demos'],
  ],
  [
    ['D:\\RL\\TAGame\\Demos', 'C:\\RL\\TAGame\\Demos'],
    ['D:\\RL\\TAGame\\Demos', 'C:\\RL\\TAGame\\Demos'],
  ],
])('shortened paths %j can still be told apart', (folders, short) => {
  expect(shortPaths(folders)).toEqual(short);
});
