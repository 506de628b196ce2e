/** How long another tab waits for the databases at most while something is being sent, in milliseconds. */
const PATIENCE = 5000;

/** Work that should end before another tab gets the databases. */
export class UnfinishedWork {
  private readonly unfinished = new Set<Promise<unknown>>();

  add<T>(work: Promise<T>): Promise<T> {
    this.unfinished.add(work);
    const forget = (): void => void this.unfinished.delete(work);
    work.then(forget, forget);
    return work;
  }

  /** Waits until all of it has ended, unless that takes long. Never rejects. */
  async end(): Promise<void> {
    await Promise.race([Promise.allSettled(this.unfinished), new Promise((later) => setTimeout(later, PATIENCE))]);
  }
}

export const unfinishedWork = new UnfinishedWork();

/**
 * Lets work end before another tab gets the databases, unless it takes long. To be used for what would be done a second
 * time there, as its end could not be stored.
 */
export const finishFirst = <T>(work: Promise<T>): Promise<T> => unfinishedWork.add(work);
