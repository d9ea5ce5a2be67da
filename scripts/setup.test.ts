import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isLinux } from '../src/shared/platform';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'setup-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** A command that sets the clone up by starting a program, which notes when it begins and ends. */
function command(name: string): ChildProcess {
  const program = `const note = text => fs.appendFileSync('notes', '${name} ' + text + '\\n');
    note('begins'); setTimeout(() => note('ends'), 300)`;
  const script = `import { alone, run } from ${JSON.stringify(new URL('./setup.mjs', import.meta.url))};
    await alone(() => run(process.execPath, ['-e', ${JSON.stringify(program)}], { cwd: process.cwd() }))`;
  return spawn(process.execPath, ['--input-type=module', '-e', script], { cwd: folder, stdio: 'ignore' });
}

const notes = () => readFileSync(join(folder, 'notes'), 'utf8').trim().split('\n');

test('commands started together set the clone up one after the other', async () => {
  await Promise.all(['a', 'b', 'c'].map(name => once(command(name), 'exit')));
  const order = notes();
  expect(order).toHaveLength(6);
  for (const at of [0, 2, 4]) expect(order[at + 1]).toBe(order[at].replace('begins', 'ends'));
});

// Windows ends what a killed process has started together with it.
test.runIf(isLinux())('whatever a killed command has started is waited for', async () => {
  const killed = command('killed');
  await expect.poll(notes).toEqual(['killed begins']);
  killed.kill('SIGKILL');
  await once(command('next'), 'exit');
  expect(notes()).toEqual(['killed begins', 'killed ends', 'next begins', 'next ends']);
});
