// Counts what the game sends, for bug reports: the names of events and the form of ids, never an id itself.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isWhole } from '../shared/checks';
import { asObject, isObject, parseJson } from '../shared/json';

export type RecorderRole = 'fallback' | 'host';

export interface RecorderDiagnostics {
  /** When the count began, as all times here in ISO 8601. */
  since: string;
  updatedAt: string;
  role: RecorderRole;
  connections: number;
  events: CountMap;
  matchGuid: { lengths: CountMap; charsets: CountMap };
  primaryId: CountMap;
  playlistIds: CountMap;
  matches: { saved: number; dropped: CountMap };
}

type CountMap = Record<string, number>;

const MAX_KEYS = 64;

/** However many different things the game sends, a few of them are counted by name. */
class Counts {
  private readonly counts = new Map<string, number>();

  add(name: string): void {
    const key = this.counts.has(name) || this.counts.size < MAX_KEYS ? name : '(other)';
    this.counts.set(key, (this.counts.get(key) ?? 0) + 1);
  }

  get all(): CountMap {
    return Object.fromEntries(this.counts);
  }
}

export class ShapeTally {
  private isUnsaved = false;
  private readonly since = Date.now();
  private readonly events = new Counts();
  private readonly guidLengths = new Counts();
  private readonly guidCharsets = new Counts();
  private readonly primaryIds = new Counts();
  private readonly playlistIds = new Counts();
  private readonly drops = new Counts();
  private connections = 0;
  private savedMatches = 0;

  constructor(private readonly role: RecorderRole) {}

  connected(): void {
    this.connections++;
    this.isUnsaved = true;
  }

  saved(): void {
    this.savedMatches++;
    this.isUnsaved = true;
  }

  dropped(code: string): void {
    this.drops.add(code);
    this.isUnsaved = true;
  }

  observe(event: string, data: Record<string, unknown>): void {
    this.events.add(event.replace(/\W/g, '').slice(0, 40) || '(unnamed)');
    if ('MatchGuid' in data) {
      const guid = data.MatchGuid;
      this.guidLengths.add(typeof guid === 'string' ? String(guid.length) : kindOf(guid));
      this.guidCharsets.add(charsetOf(typeof guid === 'string' ? guid : ''));
    }
    if (event === 'UpdateState') this.observeState(data);
    this.isUnsaved = true;
  }

  private observeState({ Game, Players }: Record<string, unknown>): void {
    const game = asObject(Game);
    if ('PlaylistId' in game) {
      const id = game.PlaylistId;
      this.playlistIds.add(isWhole(id, 0, 99_999) ? String(id) : kindOf(id));
    }
    if (!Array.isArray(Players)) return;
    for (const player of Players)
      this.primaryIds.add(idForm(isObject(player) ? player.PrimaryId : undefined));
  }

  snapshot(): RecorderDiagnostics {
    return {
      since: new Date(this.since).toISOString(),
      updatedAt: new Date().toISOString(),
      role: this.role,
      connections: this.connections,
      events: this.events.all,
      matchGuid: { lengths: this.guidLengths.all, charsets: this.guidCharsets.all },
      primaryId: this.primaryIds.all,
      playlistIds: this.playlistIds.all,
      matches: { saved: this.savedMatches, dropped: this.drops.all },
    };
  }

  /** A failure doesn't matter: the next time tries again. */
  save(storeDir: string): void {
    if (!this.isUnsaved) return;
    try {
      mkdirSync(storeDir, { recursive: true });
      writeFileSync(tallyFile(storeDir), `${JSON.stringify(this.snapshot(), null, 2)}\n`);
      this.isUnsaved = false;
    } catch {}
  }
}

/** Of the app that has recorded last. */
export function savedTally(storeDir: string): unknown {
  try {
    return parseJson(readFileSync(tallyFile(storeDir), 'utf8'));
  } catch {
    return undefined;
  }
}

function tallyFile(storeDir: string): string {
  return join(storeDir, 'recorder-diagnostics.json');
}

function kindOf(value: unknown): string {
  return `type:${typeof value}`;
}

const CHARSETS: [name: string, form: RegExp][] = [
  ['empty', /^$/],
  ['digits', /^\d+$/],
  ['hex-upper', /^[\dA-F]+$/],
  ['hex-lower', /^[\da-f]+$/],
  ['hex-mixed', /^[\da-f]+$/i],
  ['hex+dash', /^[\da-f-]+$/i],
  ['alnum', /^[\da-z]+$/i],
  ['alnum+dash', /^[\da-z-]+$/i],
];

/** The first of the sets above that has every character of the text. */
export function charsetOf(text: string): string {
  return CHARSETS.find(([, form]) => form.test(text))?.[0] ?? 'other';
}

/** The form of an account such as "Steam|76561190000000001|0": "Steam|17:digits|n". */
export function idForm(id: unknown): string {
  if (id === undefined) return 'missing';
  if (typeof id !== 'string') return kindOf(id);
  const [platform, account, ...rest] = id.split('|');
  const formOf = (text: string) => `${text.length}:${charsetOf(text)}`;
  if (account === undefined) return `bare:${formOf(id)}`;
  const name = platform.replace(/[^\da-z]/gi, '').slice(0, 12) || 'none';
  return [name, formOf(account), ...rest.slice(0, 3).map(part => (/^\d+$/.test(part) ? 'n' : 'x'))].join('|');
}
