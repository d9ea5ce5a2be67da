import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { madeFolder } from '../../shared/made-folder';
import type { WhatsNewNotes } from './release-notes';
import { WhatsNew } from './whats-new';

const NOTES: WhatsNewNotes = { version: '1.2.0', groups: [{ heading: 'Improve', items: ['More'] }] };

test('what is new comes up once, the first time that an updated app opens', () => {
  const file = join(madeFolder(), 'whats-new.json');
  const open = (running: string, ranBefore = false) =>
    new WhatsNew({ running, ranBefore, file, notes: NOTES });

  expect(open('1.1.0').atLaunch()).toBeNull();
  const updated = open('1.2.0');
  expect([updated.atLaunch(), updated.atLaunch(), updated.view()]).toEqual([NOTES, null, NOTES]);
  expect(open('1.2.0').atLaunch()).toBeNull();
  // Nobody has written notes for this one.
  const next = open('1.3.0');
  expect([next.atLaunch(), next.view()]).toEqual([null, null]);
  expect(readFileSync(file, 'utf8')).toBe('{"seen":"1.3.0"}\n');
  // A version before these notes has left no sound file.
  writeFileSync(file, '{');
  expect([open('1.2.0', true).atLaunch(), open('1.2.0', true).atLaunch()]).toEqual([NOTES, null]);
});
