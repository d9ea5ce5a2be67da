// Finds the review sets in the review folder. Whatever isn't in order is passed over, with a line that says why.
import { lstatSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { ReviewFileError, withPlainFile } from './review-file';
import { isSetId, MAX_SET_BYTES, parseReviewSet, type ReviewSet } from './review-set';

export interface ReviewSets {
  sets: ReviewSet[];
  /** For the player, one line each. */
  problems: string[];
}

const MAX_SETS = 20;

export class SetFolder {
  /** By file name, what was made of a file as it was then: the set, or why it was refused. */
  private known = new Map<string, { identity: string; result: ReviewSet | string }>();

  constructor(private readonly dir: string) {}

  load(): ReviewSets {
    const { names, problems } = this.list();
    const known = new Map(this.known);
    this.known = new Map();
    const sets: ReviewSet[] = [];
    for (const name of names) {
      const result = this.read(name, known);
      if (typeof result === 'string') problems.push(`${name} was skipped: ${result}.`);
      else sets.push(result);
    }
    return { sets, problems };
  }

  private list(): { names: string[]; problems: string[] } {
    const none = (...problems: string[]) => ({ names: [], problems });
    try {
      const folder = lstatSync(this.dir, { throwIfNoEntry: false });
      if (!folder) return none();
      if (folder.isSymbolicLink()) {
        return none("The review folder is a link to somewhere else, so it wasn't read.");
      }
      if (!folder.isDirectory()) {
        return none('There is a file where the review folder should be, so there was nothing to read.');
      }
      const names = readdirSync(this.dir).filter(isSetFile).sort();
      const problems = names.length > MAX_SETS ? [`Only the first ${MAX_SETS} review sets are shown.`] : [];
      return { names: names.slice(0, MAX_SETS), problems };
    } catch {
      return none("The review folder couldn't be read.");
    }
  }

  private read(name: string, known: SetFolder['known']): ReviewSet | string {
    try {
      return withPlainFile(join(this.dir, name), MAX_SET_BYTES, ({ identity, text }) => {
        const before = known.get(name);
        const result = before?.identity === identity ? before.result : judge(text(), name);
        this.known.set(name, { identity, result });
        return result;
      });
    } catch (error) {
      return error instanceof ReviewFileError ? error.message : "it couldn't be opened";
    }
  }
}

const SET_FILE = /\.json$/;

function isSetFile(name: string): boolean {
  return SET_FILE.test(name) && isSetId(name.replace(SET_FILE, ''));
}

function judge(text: string, name: string): ReviewSet | string {
  try {
    return parseReviewSet(text, name.replace(SET_FILE, ''));
  } catch (error) {
    if (error instanceof ReviewFileError) return error.message;
    throw error;
  }
}
