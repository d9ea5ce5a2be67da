import { expect, test } from 'vitest';
import type { MissedMatch } from '../../game/save-tracker';
import { type MatchInfo, matchInfo, REPLAY_ALERT_TEXT, replayAlertView, type Told } from './replay-alert';
import { BACKSPACE_TIP } from './unsaved-matches';

const HOW_TO = REPLAY_ALERT_TEXT.howTo;

/** Matches with so many others after each. */
const missed = (...newer: number[]): MissedMatch[] =>
  newer.map(count => ({ guid: `M${count}`, endedAt: 1000 - count, map: null, newer: count }));

function view(matches: MissedMatch[], told: Partial<Told> = {}) {
  return replayAlertView(matches, { info: new Map(), dismissed: new Set(), tipSeen: true, ...told });
}

const counted = (rows: number, saveable: number | string) =>
  `${rows} matches this session have no saved replay (${saveable} still in Match History, which keeps your last 20 matches).`;

test.each<[string, number[], string[]]>([
  ['the last match', [0], [`${HOW_TO} It's the newest match there.`]],
  ['one with two after it', [2], [`${HOW_TO} It should be number 3 from the top.`]],
  [
    'the last that the game keeps',
    [19],
    [`${HOW_TO} It should be number 20 from the top.`, 'It leaves Match History after 1 more match.'],
  ],
  ['one that is gone', [20], [REPLAY_ALERT_TEXT.gone]],
  ['only some that are gone', [20, 22], [REPLAY_ALERT_TEXT.gone, counted(2, 'none')]],
  [
    'several, one of them soon gone',
    [0, 16, 25],
    [
      `${HOW_TO} It's the newest match there.`,
      counted(3, 2),
      'The oldest of them (An earlier match) leaves Match History after 4 more matches.',
    ],
  ],
  ['several with time left', [0, 14], [`${HOW_TO} It's the newest match there.`, counted(2, 2)]],
])('%s: how to save it, and how long', (_, newer, lines) => {
  expect(view(missed(...newer)).banner).toEqual({
    title: `Replay not saved: ${newer[0] === 0 ? 'Your last match' : 'An earlier match'}`,
    lines,
    dismiss: 'Got it',
  });
});

test.each<[MatchInfo | undefined, string | null, string]>([
  [{ result: 'win', score: '3 - 1', map: 'EuroStadium_P' }, null, 'Win 3 - 1 on Mannfield'],
  [{ result: 'loss', score: '1 - 2', map: null }, null, 'Loss 1 - 2'],
  [{ result: null, score: '1 - 2', map: null }, 'EuroStadium_P', 'Match on Mannfield'],
  [undefined, null, 'Your last match'],
])('a match known as %j and %s is titled %s', (info, map, title) => {
  const [match] = missed(0);
  const told = { info: new Map(info && [[match.guid, info]]) };
  expect(view([{ ...match, map }], told).missed).toMatchObject([
    { title, position: 1, inMatchHistory: true },
  ]);
});

test('the player reads of a match until they have, and of the tip once', () => {
  expect(view([])).toEqual({ missed: [], inMatchHistory: 0 });
  expect(view(missed(0), { tipSeen: false }).banner?.tip).toBe(BACKSPACE_TIP);
  const dismissed = new Set(['M1']);
  expect(view(missed(1), { dismissed }).banner).toBeUndefined();
  expect(view(missed(0, 1), { dismissed }).banner?.lines[1]).toBe(counted(2, 2));
});

test('a recorded match tells its score from the player’s side, a logged one only its map', () => {
  const match = { guid: 'M', playedAt: 0, mapName: '', playlist: '' };
  expect(
    matchInfo({ ...match, map: 'Park_P', result: 'win', score: [2, 1], meTeam: 1, dataLevel: 'recorded' }),
  ).toEqual({ result: 'win', score: '1 - 2', map: 'Park_P' });
  expect(
    matchInfo({ ...match, map: 'unknown', result: 'unknown', score: null, meTeam: null, dataLevel: 'log' }),
  ).toEqual({
    result: null,
    score: null,
    map: null,
  });
});
