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
  private watched: string | null = null;
  private watcher: FSWatcher | undefined;
  private reread: NodeJS.Timeout | undefined;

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
    const file = this.deps.file();
    if (file !== this.watched) this.follow(file);
    const mode = parseDisplayMode((file && readSmallFile(file, MAX_INI_BYTES)) || '');
    if (mode !== this.mode) {
      this.mode = mode;
      this.listeners.tell(mode);
    }
    return mode;
  }

  /** The last mode stays. */
  stop(): void {
    this.follow(null);
  }

  private follow(file: string | null): void {
    clearTimeout(this.reread);
    this.watcher?.close();
    this.watched = file;
    this.watcher =
      file === null
        ? undefined
        : watchFile(file, {
            onChange: () => this.refreshSoon(),
            log: this.deps.log,
            otherwise: 'the file is still read at start and on refresh()',
          });
  }

  private refreshSoon(): void {
    clearTimeout(this.reread);
    this.reread = setTimeout(() => this.refresh(), SETTLE_MS).unref();
  }
}
