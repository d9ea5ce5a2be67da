// What went wrong with a file, by the system's name for it.

/** Such as "ENOSPC". Unlike the message, it tells no path of the player's. */
export function errorCode(error: unknown): string {
  return (error as NodeJS.ErrnoException).code ?? 'error';
}

export function isMissing(error: unknown): boolean {
  return errorCode(error) === 'ENOENT';
}

const IN_USE = new Set(['EPERM', 'EBUSY', 'EACCES']);

/** Whether another program holds the file, as far as Windows tells. */
export function isFileInUse(error: unknown): boolean {
  return IN_USE.has(errorCode(error));
}

/** Undefined where there is no such file. */
export async function unlessMissing<Answer>(answer: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await answer;
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}
