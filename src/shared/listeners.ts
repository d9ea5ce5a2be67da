// Those who want to hear of something, such as a new status.

export class Listeners<News = void> {
  private readonly all = new Set<(news: News) => void>();

  /** Answers how to stop listening. */
  add(listener: (news: News) => void): () => void {
    this.all.add(listener);
    return () => this.all.delete(listener);
  }

  /** Whoever begins to listen meanwhile hears the next news first. */
  tell(news: News): void {
    for (const listener of [...this.all]) listener(news);
  }
}
