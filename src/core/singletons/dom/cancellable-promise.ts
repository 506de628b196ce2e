/** A promise that can be cancelled. After that, it never ends. */
export class CoreCancellablePromise<T = void> extends Promise<T> {
  // `then` and similar methods answer ordinary promises, which can't be cancelled.
  static override get [Symbol.species](): PromiseConstructor {
    return Promise;
  }

  /** Stops the work of the promise. */
  readonly cancel: () => void;

  /**
   * @param start Starts the work. Answers a function that stops it, which is called once when the promise ends or is
   * cancelled.
   */
  constructor(start: (resolve: (value: T) => void, reject: (error?: unknown) => void) => () => void) {
    let stop: (() => void) | undefined;
    let over = false;
    const end = (): void => {
      over = true;
      stop?.();
      stop = undefined;
    };
    super((resolve, reject) => {
      stop = start(
        (value) => {
          end();
          resolve(value);
        },
        (error) => {
          end();
          reject(error);
        },
      );
      // the work has ended before that function was known
      if (over) end();
    });
    this.cancel = end;
  }
}
