/** A promise whose work can be given up. It then stays pending for ever. */
export class CoreCancellablePromise<T = void> extends Promise<T> {
  // `then` and the like answer plain promises: there is nothing to cancel in those
  static override get [Symbol.species](): PromiseConstructor {
    return Promise;
  }

  /** Stops the work and lets go of whatever it watches. */
  readonly cancel: () => void;

  /**
   * @param start Starts the work, and answers how to stop it. That is called once, as soon as the promise settles or is cancelled.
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
      if (over) end(); // it settled before it had answered how to stop
    });
    this.cancel = end;
  }
}
