// Whether the game runs in a window, as its own settings file says. Nothing can be drawn over a fullscreen game.
import type { FSWatcher } from 'node:fs';
import { Listeners } from '../shared/listeners';
import { readSmallFile } from '../shared/small-file';
import { watchFile } from './watch-file';

export type DisplayMode = 'fullscreen' | 'borderless' | 'windowed' | 'unknown';

export const SYSTEM_SETTINGS_INI = 'TASystemSettings.ini';
const MAX_INI_BYTES = 256 * 1024;
/** The game saves its settings in several steps. */
const SETTLE_MS = 1000;

export function parseDisplayMode(ini: string): DisplayMode {
  const settings = new Map<string, string>();
  let counts = false;
  for (const line of ini.split(/\r?\n/)) {
    const [, section] = /^\[([^\]]+)\]$/.exec(line.trim()) ?? [];
    if (section !== undefined) counts = section.trim().toLowerCase() === 'systemsettings';
    const [, key, value] = /^([a-z]+)\s*=\s*(.+)$/i.exec(line.trim()) ?? [];
    if (counts && key !== undefined) settings.set(key.toLowerCase(), value.toLowerCase());
  }
  const fullscreen = settings.get('fullscreen');
  const borderless = settings.get('borderless');
  if (fullscreen === 'true') return 'fullscreen';
  if (fullscreen !== 'false') return 'unknown';
  if (borderless === 'true') return 'borderless';
  return borderless === 'false' ? 'windowed' : 'unknown';
}

export interface DisplayModeDeps {
  /** The game's settings file, as of now. It moves with the replay folder. */
  file: () => string | null;
  log: (line: string) => void;
}

export class DisplayModeSource {
  private readonly listeners = new Listeners<DisplayMode>();
  private mode: DisplayMode = 'unknown';
  private file: string | null = null;
  private watcher: FSWatcher | undefined;
  private reread: NodeJS.Timeout | undefined;
  private logged = '';

  constructor(private readonly deps: DisplayModeDeps) {}

  current(): DisplayMode {
    return this.mode;
  }

  /** Answers how to stop listening. */
  onChange(listener: (mode: DisplayMode) => void): () => void {
    return this.listeners.add(listener);
  }

  /** Reads the mode now, and again whenever the game saves its settings. */
  refresh(): DisplayMode {
    // Anew each time: the folder may have come, or been replaced, since it was watched.
    this.follow(this.deps.file());
    return this.read();
  }

  /** The last mode stays. */
  stop(): void {
    this.follow(null);
  }

  private read(): DisplayMode {
    const mode = parseDisplayMode((this.file && readSmallFile(this.file, MAX_INI_BYTES)) || '');
    if (mode !== this.mode) {
      this.mode = mode;
      this.listeners.tell(mode);
    }
    return mode;
  }

  private follow(file: string | null): void {
    clearTimeout(this.reread);
    this.watcher?.close();
    this.file = file;
    this.watcher =
      file === null
        ? undefined
        : watchFile(file, {
            onChange: () => this.readSoon(),
            log: line => this.logOnce(line),
            otherwise: 'the file is still read at start and on refresh()',
          });
  }

  private readSoon(): void {
    clearTimeout(this.reread);
    this.reread = setTimeout(() => this.read(), SETTLE_MS).unref();
  }

  private logOnce(line: string): void {
    if (line !== this.logged) this.deps.log(line);
    this.logged = line;
  }
}
