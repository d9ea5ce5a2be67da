import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, test } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { probeRendererSandbox, rendererSandboxProblem, sandboxWeakeningSwitches } from './sandbox-check';

describe('switches that weaken the sandbox', () => {
  test.each([
    ['--no-sandbox', 'no-sandbox'],
    ['-no-sandbox', 'no-sandbox'],
    ['--No-Sandbox=1\n2', 'no-sandbox'],
    ['--disable-gpu-compositing-sandbox-x', 'disable-gpu-compositing-sandbox-x'],
    ['--renderer-cmd-prefix=gdb', 'renderer-cmd-prefix'],
  ])('%s refuses the launch', (argument, name) => {
    expect(sandboxWeakeningSwitches([argument, argument])).toEqual([name]);
  });

  test('others pass', () => {
    const others = ['--enable-sandbox-logging', '---no-sandbox', 'no-sandbox', '/replays/--no-sandbox'];
    expect(sandboxWeakeningSwitches(others)).toEqual([]);
  });

  test('a switch may reach the shell without standing among the arguments', () => {
    expect(sandboxWeakeningSwitches([], name => name === 'no-zygote')).toEqual(['no-zygote']);
  });
});

describe("a page's process", () => {
  let proc: string;
  const writeStatus = (process: string, status: string) => {
    mkdirSync(join(proc, process));
    writeFileSync(join(proc, process, 'status'), status);
  };
  beforeEach(() => {
    proc = madeFolder();
    writeStatus('self', 'Name:\tveldane\nNSpid:\t4711\nSeccomp:\t0\n');
  });

  test.each([
    ['NSpid:\t4712\t1\nSeccomp:\t2\n', undefined],
    ['NSpid:\t4712\t1\nSeccomp:\t0\n', 'seccomp'],
    ['NSpid:\t4712\t1\nSeccomp_filters:\t2\n', 'seccomp'],
    ['NSpid:\t4712\nSeccomp:\t2\n', 'namespaces'],
    ['Seccomp:\t2\n', 'namespaces'],
  ])('%j: %s', async (status, problem) => {
    writeStatus('4712', status);
    expect(await rendererSandboxProblem(4712, proc)).toBe(problem);
  });

  test('one that is gone can not be trusted', async () => {
    expect(await rendererSandboxProblem(4712, proc)).toBe('unreadable');
    expect(await rendererSandboxProblem(0, proc)).toBe('unreadable');
  });
});

describe('the probe', () => {
  const probe = (load: () => Promise<void>) => {
    const seen = { destroyed: 0 };
    const open = () => ({ load, pid: () => 4712, destroy: () => void seen.destroyed++ });
    return { seen, answer: probeRendererSandbox(open, { check: async () => undefined, timeoutMs: 5 }) };
  };

  test('leaves no window behind', async () => {
    const { seen, answer } = probe(async () => {});
    expect(await answer).toBeUndefined();
    expect(seen.destroyed).toBe(1);
  });

  test.each([
    ['never loads', () => new Promise<void>(() => {})],
    ['fails to load', () => Promise.reject(new Error('crashed'))],
  ])('refuses a page that %s', async (_, load) => {
    const { seen, answer } = probe(load);
    expect(await answer).toBe('unreadable');
    expect(seen.destroyed).toBe(1);
  });
});
