import { CorePromisedValue } from './promised-value';

interface Job {
  id: string;
  fn: () => unknown;
  deferred: CorePromisedValue;
}

export interface CoreQueueRunnerOptions {
  /** Whether the job runs even if a job with the same id is waiting or running. */
  allowRepeated?: boolean;
}

/** Runs jobs in the order they arrive, a limited number at a time. */
export class CoreQueueRunner {
  private queue = new Map<string, Job>();
  private orderedQueue: Job[] = [];
  private numberRunning = 0;

  constructor(private maxParallel = 1) {}

  /**
   * Adds a job to the queue. If a job with the same id is waiting or running, the result of that one is answered
   * instead, unless `allowRepeated` is set.
   */
  run<T>(id: string, fn: () => T | Promise<T>, options: CoreQueueRunnerOptions = {}): CorePromisedValue<T> {
    const waiting = this.queue.get(id);
    if (waiting) {
      if (!options.allowRepeated) return waiting.deferred as CorePromisedValue<T>;
      id = this.getUniqueId(id);
    }

    const deferred = new CorePromisedValue<T>();
    const job: Job = { id, fn, deferred: deferred as CorePromisedValue };
    this.queue.set(id, job);
    this.orderedQueue.push(job);
    void this.processNextItem();
    return deferred;
  }

  /** The id, followed by the first number that makes it unique. */
  getUniqueId(id: string): string {
    let number = 1;
    while (this.queue.has(`${id}-${number}`)) number++;
    return `${id}-${number}`;
  }

  private async processNextItem(): Promise<void> {
    if (this.numberRunning >= this.maxParallel) return;
    const job = this.orderedQueue.shift();
    if (!job) return;

    this.numberRunning++;
    try {
      job.deferred.resolve(await job.fn());
    } catch (error) {
      job.deferred.reject(error);
    } finally {
      this.queue.delete(job.id);
      this.numberRunning--;
      void this.processNextItem();
    }
  }
}
