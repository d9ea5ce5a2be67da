import type { ChildProcess, StdioOptions } from 'node:child_process';

export function openWindow(
  electron: string,
  args: string[],
  options?: { app?: string; env?: NodeJS.ProcessEnv; home?: string; stdio?: StdioOptions },
): ChildProcess;

export function stopWindow(child: ChildProcess, signal: NodeJS.Signals): void;
