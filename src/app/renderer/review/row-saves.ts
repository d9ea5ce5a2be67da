// Answers and notes on their way to the disk.

/** One answer of a moment is saved at a time. Of those picked meanwhile the last one is next. */
export class RowSaves<Answer> {
  private next: Answer | undefined;
  saving = false;

  /** False when the answer has to wait for the one before. */
  start(answer: Answer): boolean {
    if (this.saving) {
      this.next = answer;
      return false;
    }
    this.saving = true;
    return true;
  }

  /** What to save next. After a failure nothing follows: the player has to see it first. */
  finish(ok: boolean): Answer | undefined {
    const next = ok ? this.next : undefined;
    this.next = undefined;
    this.saving = next !== undefined;
    return next;
  }
}

/** Notes that were typed and not yet saved, each under its row's key. */
export class NoteDrafts {
  private readonly typed = new Map<string, string>();

  input(key: string, text: string, saved: string): void {
    if (text === saved) this.typed.delete(key);
    else this.typed.set(key, text);
  }

  shown(key: string, saved: string): string {
    return this.typed.get(key) ?? saved;
  }

  forget(key: string): void {
    this.typed.delete(key);
  }
}
