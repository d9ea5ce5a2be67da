import { expect, test } from 'vitest';
import { runProgram } from './permission-commands';

const node = (script: string, ...args: string[]) => ({
  file: process.execPath,
  args: ['-e', script, ...args],
});

test.each([
  ['has ended', node('console.log("done")'), { code: 0, out: 'done\n' }],
  ['has failed', node('console.log("half"); process.exit(5)'), { code: 5, out: 'half\n' }],
  ['is missing', { file: 'C:\\gone.exe', args: [] }, { code: 1, out: '' }],
  // Node throws here, as it does when a policy of Windows blocks the program.
  ['may not start', node('', 'x'.repeat(1_000_000)), { code: 1, out: '' }],
])('a program that %s', async (_, command, result) => {
  expect(await runProgram(command)).toEqual(result);
});
