import { CorePromisedValue } from './promised-value';

interface Job {
  id: string;
  fn: () => unknown;
  deferred: CorePromisedValue<unknown>;
}

export interface CoreQueueRunnerOptions {
  /** Whether the job runs although another one with its id waits or runs. */
  allowRepeated?: boolean;
}

/** Runs jobs in the order they arrive, a limited number at a time. */
export class CoreQueueRunner {
  private queue = new Map<string, Job>();
  private orderedQueue: Job[] = [];
  private numberRunning = 0;

  constructor(private maxParallel = 1) {}

  /** Queues a job. While a job with that id waits or runs, its outcome is answered instead, unless repeated ids are allowed. */
  run<T>(id: string, fn: () => T | Promise<T>, options: CoreQueueRunnerOptions = {}): CorePromisedValue<T> {
    const waiting = this.queue.get(id);
    if (waiting) {
      if (!options.allowRepeated) return waiting.deferred as CorePromisedValue<T>;
      id = this.getUniqueId(id);
    }

    const deferred = new CorePromisedValue<T>();
    const job: Job = { id, fn, deferred: deferred as CorePromisedValue<unknown> };
    this.queue.set(id, job);
    this.orderedQueue.push(job);
    void this.processNextItem();
    return deferred;
  }

  /** The id with the first number behind it that no job has. */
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
