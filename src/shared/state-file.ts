// A small JSON file in which a part of the app keeps its state: one object, read anew for every question.
import { readFileSync, renameSync } from 'node:fs';
import { writeAtomic } from './atomic-write';
import { isMissing } from './file-errors';
import { asObject, isObject, parseJson } from './json';

/** `Saved` names the fields; what they hold is as unknown as any file's content. */
export class StateFile<Saved extends { [field in keyof Saved]?: unknown }> {
  constructor(readonly path: string) {}

  /** Empty when there is nothing to read. */
  read(): Partial<Saved> {
    return this.readNow() ?? {};
  }

  /** Null while the file is there but another program keeps it from being read. */
  readNow(): Partial<Saved> | null {
    try {
      return asObject(parseJson(readFileSync(this.path, 'utf8'))) as Partial<Saved>;
    } catch (error) {
      return isMissing(error) ? {} : null;
    }
  }

  /** Writes what `edit` makes of the saved state, or throws and leaves the file as it is. */
  change(edit: (saved: Partial<Saved>) => Partial<Saved>): void {
    const text = JSON.stringify(edit(this.readToChange()), null, 2);
    if (!writeAtomic(this.path, text)) throw this.inUse();
  }

  /** Unlike `read`, never takes a state that is there for none: it would be overwritten. */
  private readToChange(): Partial<Saved> {
    try {
      const saved = parseJson(readFileSync(this.path, 'utf8'));
      if (isObject(saved)) return saved as Partial<Saved>;
      renameSync(this.path, `${this.path}.broken-${Date.now()}`);
      return {};
    } catch (error) {
      if (isMissing(error)) return {};
      throw this.inUse();
    }
  }

  private inUse(): Error {
    return new Error(`could not save ${this.path} (file in use)`);
  }
}
