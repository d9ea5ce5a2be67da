import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { AppLog } from './app-log';

let folder: string;
let log: AppLog;
const file = (name: string) => join(folder, 'logs', name);
const read = (name: string) => readFileSync(file(name), 'utf8');

beforeEach(() => {
  folder = madeFolder();
  log = new AppLog(
    join(folder, 'logs'),
    message => message.replaceAll('secret', '***'),
    () => new Date('2026-11-22T09:05:03.120Z'),
  );
});

test('an entry of several lines stays one entry, without its secrets', () => {
  log.write('error', 'It failed: secret\n at a\r\n at b');
  expect(read('activity.log')).toBe(
    '2026-11-22T09:05:03.120Z ERROR It failed: ***\r\n     at a\r\n     at b\r\n',
  );
});

test('files rotate before they grow past a mebibyte, and the oldest goes', () => {
  log.write('info', 'first');
  for (const name of ['second', 'third', 'fourth']) {
    log.write('info', `${name} ${'x'.repeat(1024 * 1024)}`);
  }
  expect(readdirSync(join(folder, 'logs'))).toEqual(['activity.1.log', 'activity.2.log', 'activity.log']);
  expect(['activity.2.log', 'activity.1.log', 'activity.log'].map(name => read(name).slice(30, 36))).toEqual([
    'second',
    'third ',
    'fourth',
  ]);
});

test('the tail runs across the files, oldest line first', () => {
  log.write('info', 'start');
  writeFileSync(file('activity.1.log'), 'a\r\nb\r\n\r\nc\r\n');
  writeFileSync(file('activity.log'), 'd\r\ne\r\n');
  expect(log.tail(4)).toEqual(['b', 'c', 'd', 'e']);
});

test('a folder that cannot be written is no reason to fail', () => {
  writeFileSync(join(folder, 'logs'), '');
  log.write('info', 'lost');
  expect(statSync(join(folder, 'logs')).size).toBe(0);
  expect(log.tail(5)).toEqual([]);
});
