/** A promise that can be cancelled. After that, it never ends. */
export interface CoreCancellablePromise<T> extends Promise<T> {
  cancel(): void;
}

export interface CoreOrderedPromise {
  function: () => Promise<unknown>;
  /** Whether the next function waits for this one. */
  blocking?: boolean;
}

/** Answers the result of a promise. If it fails, answers the fallback. */
export async function ignoreErrors<T>(promise?: Promise<T> | T): Promise<T | undefined>;
export async function ignoreErrors<T, Fallback>(promise: Promise<T> | T, fallback: Fallback): Promise<T | Fallback>;
export async function ignoreErrors<T, Fallback>(
  promise?: Promise<T> | T,
  fallback?: Fallback,
): Promise<T | Fallback | undefined> {
  try {
    return await promise;
  } catch {
    return fallback;
  }
}

/** Waits for all promises, even if some fail. Then rejects with the first error, if there was one. */
export async function allPromises(promises: readonly unknown[]): Promise<void> {
  const results = await Promise.allSettled(promises);
  const failure = results.find((result) => result.status === 'rejected');
  if (failure) throw failure.reason;
}

/** Waits for all promises, even if some fail. Never rejects. */
export async function allPromisesIgnoringErrors(promises: readonly unknown[]): Promise<void> {
  await Promise.allSettled(promises);
}

export async function promiseWorks(promise: Promise<unknown>): Promise<boolean> {
  return promise.then(
    () => true,
    () => false,
  );
}

export async function promiseFails(promise: Promise<unknown>): Promise<boolean> {
  return !(await promiseWorks(promise));
}

/**
 * Runs functions in their order. If a blocking one fails, no more functions are started. Ends when all running ones
 * have ended.
 */
export async function executeOrderedPromises(items: readonly CoreOrderedPromise[]): Promise<void> {
  const started: Promise<unknown>[] = [];
  for (const item of items) {
    const promise = Promise.resolve().then(() => item.function());
    started.push(promise);
    if (item.blocking && (await promiseFails(promise))) break;
  }
  await allPromises(started);
}

/** Rejects when a promise takes longer than this time. */
export function timeoutPromise<T>(promise: Promise<T>, milliseconds: number): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(`Timeout after ${milliseconds} ms`)), milliseconds);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

export function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

const WAIT_FOR_INTERVAL = 50;

/** Waits until a condition is true. */
export function waitFor(condition: () => boolean, interval = WAIT_FOR_INTERVAL): CoreCancellablePromise<void> {
  if (condition()) return Object.assign(Promise.resolve(), { cancel: () => undefined });

  let timer: ReturnType<typeof setInterval>;
  const promise = new Promise<void>((resolve, reject) => {
    timer = setInterval(() => {
      try {
        if (!condition()) return;
        resolve();
      } catch (error) {
        reject(error);
      }
      clearInterval(timer);
    }, interval);
  });
  return Object.assign(promise, { cancel: () => clearInterval(timer) });
}

/** Waits for the next task of the browser. By then, the page shows the latest changes. */
export function nextTick(): Promise<void> {
  return wait(0);
}

export async function nextTicks(count: number): Promise<void> {
  for (let tick = 0; tick < count; tick++) await nextTick();
}

/** Creates a function that only runs after a pause in its calls, with the arguments of the last one. */
export function debounce<Args extends unknown[]>(
  fn: (...args: Args) => unknown,
  delay: number,
): (...args: Args) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (...args) => {
    clearTimeout(timer);
    timer = setTimeout(() => fn(...args), delay);
  };
}

/**
 * Creates a function that runs at most once in an interval. If there were more calls, the last one runs at the end of
 * the interval.
 */
export function throttle<Args extends unknown[]>(
  fn: (...args: Args) => unknown,
  interval: number,
): (...args: Args) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: Args | undefined;
  const run = (args: Args): void => {
    waiting = undefined;
    timer = setTimeout(() => {
      timer = undefined;
      if (waiting) run(waiting);
    }, interval);
    fn(...args);
  };
  return (...args) => {
    if (timer === undefined) run(args);
    else waiting = args;
  };
}
