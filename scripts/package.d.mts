import type { Configuration } from 'electron-builder';

export function installers(): Promise<Configuration>;
