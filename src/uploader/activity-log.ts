// What the uploads and the other services have to tell the player: the last lines, shown in the window and
// written to the app's log. No key ever stands in them.
import { redact } from '../shared/redact';

const MAX_LINES = 200;
const PREFIXES = { info: '', warn: 'Warning: ', error: 'Error: ' };
type Level = keyof typeof PREFIXES;

export interface ActivityLogDeps {
  /** Texts that must not be shown or logged, as of now. */
  secrets: () => string[];
  onLine: () => void;
  appLog?: { write(level: Level, message: string): void };
}

export class ActivityLog {
  /** The oldest first, as in "18:03:12  Uploaded a.replay". */
  readonly lines: string[] = [];

  constructor(private readonly deps: ActivityLogDeps) {}

  readonly info = (message: string) => this.add('info', message);
  readonly warn = (message: string) => this.add('warn', message);
  readonly error = (message: string) => this.add('error', message);

  private add(level: Level, message: string): void {
    const masked = redact(message, this.deps.secrets());
    this.deps.appLog?.write(level, masked);
    this.lines.push(`${new Date().toLocaleTimeString('en-GB')}  ${PREFIXES[level]}${masked}`);
    if (this.lines.length > MAX_LINES) this.lines.shift();
    this.deps.onLine();
  }
}
