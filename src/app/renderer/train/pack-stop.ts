// A pack sheet reads one replay after the other. Nobody waits for that once the player has left the Train page.

export interface PackStopper {
  /** Runs a request that makes a sheet. */
  ask<Answer>(request: () => Promise<Answer>): Promise<Answer>;
  /** The player went to that page. */
  left(tab: string): void;
}

export function packStopper(stop: () => Promise<unknown>): PackStopper {
  let asking = 0;
  let stopped = false;
  return {
    async ask(request) {
      if (asking === 0) stopped = false;
      asking++;
      try {
        return await request();
      } finally {
        asking--;
      }
    },
    left(tab) {
      if (tab === 'train' || asking === 0 || stopped) return;
      stopped = true;
      stop().catch(() => {});
    },
  };
}
