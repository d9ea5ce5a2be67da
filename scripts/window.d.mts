import type { ChildProcess, StdioOptions } from 'node:child_process';

export function openWindow(
  program: string,
  args: string[],
  options?: { app?: string | null; env?: NodeJS.ProcessEnv; home?: string; stdio?: StdioOptions },
): ChildProcess;

export function stopWindow(child: ChildProcess, signal: NodeJS.Signals): void;
