import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { beforeEach, expect, test } from 'vitest';
import { madeFolder } from '../shared/made-folder';
import { chosenReplayDir, loadConfig } from './config';
import { decodeText, parseDotEnv, setEnvValue } from './settings-text';

let store: string;
beforeEach(() => {
  store = madeFolder();
});
const write = (name: string, text: string | Buffer) => writeFileSync(join(store, name), text);

test('the environment wins over .env, and .env over config.local.json; blank settings count as missing', () => {
  write('config.local.json', '{"replayDir": "json", "visibility": "public", "group": "friends"}');
  write('.env', 'RL_REPLAY_DIR=dotenv\nBALLCHASING_VISIBILITY=Private\nBALLCHASING_GROUP=\n');
  expect(loadConfig(store, { RL_REPLAY_DIR: ' ' })).toEqual({
    replayDir: 'dotenv',
    visibility: 'private',
    group: 'friends',
    ledgerPath: join(store, 'data', 'upload-ledger.json'),
    rescanIntervalMs: 60_000,
  });
  expect(loadConfig(store, { RL_REPLAY_DIR: 'env' }).replayDir).toBe('env');
});

test('a wrong setting is named, and the chosen folder stands all the same', () => {
  write('.env', 'RL_REPLAY_DIR=mine\nBALLCHASING_VISIBILITY=friends\n');
  expect(() => loadConfig(store, {})).toThrow(
    'Invalid visibility "friends". Expected one of: public, unlisted, private',
  );
  expect(chosenReplayDir(store, {})).toBe('mine');
  write('.env', 'UPLOADER_RESCAN_INTERVAL_MS=999');
  expect(() => loadConfig(store, {})).toThrow('Rescan interval must be a number of milliseconds >= 1000');
  write('config.local.json', '{');
  expect(() => loadConfig(store, {})).toThrow('config.local.json is not valid JSON (SyntaxError)');
});

/** Lets nobody else open the file that it is given. */
const SCANNER = `
const { closeSync, openSync } = require('node:fs');
const { parentPort, workerData } = require('node:worker_threads');
const file = openSync(workerData, 0x10000000);
parentPort.postMessage('holds it');
setTimeout(() => closeSync(file), 50);
`;

test.runIf(process.platform === 'win32')('settings are read once a scanner lets go of them', async () => {
  write('.env', 'RL_REPLAY_DIR=mine');
  const scanner = new Worker(SCANNER, { eval: true, workerData: join(store, '.env') });
  await once(scanner, 'message');
  expect(loadConfig(store, {}).replayDir).toBe('mine');
});

test('.env reads the same in every encoding an editor saves', () => {
  const text = 'RL_REPLAY_DIR=C:\\Replays';
  const utf16 = Buffer.from(text, 'utf16le');
  const encodings = {
    'UTF-8': Buffer.from(text),
    'UTF-8 with mark': Buffer.from(`\ufeff${text}`),
    'UTF-16 without mark': utf16,
    'UTF-16 little-endian': Buffer.from(`\ufeff${text}`, 'utf16le'),
    'UTF-16 big-endian': Buffer.from(`\ufeff${text}`, 'utf16le').swap16(),
  };
  for (const [encoding, bytes] of Object.entries(encodings)) expect(decodeText(bytes), encoding).toBe(text);
});

test.each([
  ['export  KEY = value', 'value'],
  ['KEY="two words # no comment"', 'two words # no comment'],
  ['KEY=word # a comment', 'word'],
  ['KEY=C#sharp', 'C#sharp'],
  ['KEY=old\nKEY=new', 'new'],
  ['# KEY=no\n=KEY', undefined],
])('%j reads as %j', (text, value) => {
  expect(parseDotEnv(text).get('KEY')).toBe(value);
});

test('a changed setting keeps its place, its neighbours and the line ends', () => {
  const text = '# mine\r\nTOKEN=plain\r\nOTHER=1\r\n export TOKEN_SAFE=old';
  expect(setEnvValue(text, 'TOKEN_SAFE', 'new', ['TOKEN'])).toBe('# mine\r\nTOKEN_SAFE=new\r\nOTHER=1\r\n');
  expect(setEnvValue('', 'A', '1')).toBe('A=1\n');
  expect(() => setEnvValue('', 'A', '1\nB=2')).toThrow('A cannot contain line breaks');
});

test.each(['/games/my replays #1', '"quoted"', "it's'", '#1', ' space around ', '"'])(
  'the value %j reads back as it was set',
  value => {
    expect(parseDotEnv(setEnvValue('', 'KEY', value)).get('KEY')).toBe(value);
  },
);
