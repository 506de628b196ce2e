/** How long another tab waits for the databases at most while something is being sent, in milliseconds. */
const PATIENCE = 5000;

const unfinished = new Set<Promise<unknown>>();

/**
 * Lets work end before another tab gets the databases, unless it takes long. To be used for what would be done a second
 * time there, as its end could not be stored.
 */
export function finishFirst<T>(work: Promise<T>): Promise<T> {
  unfinished.add(work);
  const forget = (): void => void unfinished.delete(work);
  work.then(forget, forget);
  return work;
}

/** Never rejects. */
export async function unfinishedWork(): Promise<void> {
  await Promise.race([Promise.allSettled(unfinished), new Promise((later) => setTimeout(later, PATIENCE))]);
}
