import { expect, test } from 'vitest';
import { replayNotice } from './replay-notice';

const chosen: Parameters<typeof replayNotice>[1] = {
  connection: 'connected',
  replayDir: 'D:\\Mine',
  replayDirAuto: false,
  replayLookedIn: ['D:\\Mine'],
  replayFoundElsewhere: 'C:\\RL\\Demos',
};
const empty = { replays: 'empty', running: false } as const;

test('a player whose chosen folder is empty is offered the one with their replays', () => {
  expect(replayNotice(empty, chosen)).toMatchObject({
    first: 'The replay folder you chose has no replays in it:',
    folders: ['D:\\Mine'],
    found: 'C:\\RL\\Demos',
    canChoose: true,
  });
});

test('nothing is offered that only the other app can change', () => {
  const notice = replayNotice(empty, { ...chosen, connection: 'other_app' });
  expect(notice).toMatchObject({ canChoose: false });
  expect(notice).not.toHaveProperty('found');
});

test('nothing is missing while replays are looked for, or once there are some', () => {
  expect(replayNotice({ ...empty, running: true }, chosen)).toBeUndefined();
  expect(replayNotice({ running: false }, chosen)).toBeUndefined();
});
