// Jobs that must not overlap, such as looks at the same folders.

/** Runs `job` one at a time. What is asked during a run is answered by one more run after it. */
export function oneAtATime(job: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  let next: Promise<void> | undefined;
  const run = (): Promise<void> => {
    if (running) {
      next ??= running.then(again, again);
      return next;
    }
    running = job().finally(() => {
      running = undefined;
    });
    return running;
  };
  const again = () => {
    next = undefined;
    return run();
  };
  return run;
}
