import { mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';
import { expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { pruneCrashDumps } from './crash-dumps';

test('the five newest dumps stay, and whatever is no dump', () => {
  const folder = madeFolder();
  const dumps = [
    '1.dmp',
    'new/2.DMP',
    'a/b/c/3.dmp',
    '4.dmp',
    '5.dmp',
    '6.dmp',
    'a/b/c/d/0.dmp',
    'notes.txt',
  ];
  dumps.forEach((name, age) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), '');
    utimesSync(join(folder, name), 2000 - age, 2000 - age);
  });
  pruneCrashDumps(folder);
  const left = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(name => /\.\w+$/.test(name));
  const kept = dumps.filter(name => name !== '6.dmp').map(name => normalize(name));
  expect(left.sort()).toEqual(kept.sort());
});
