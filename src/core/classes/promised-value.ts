/** A promise that is resolved or rejected from outside. */
export class CorePromisedValue<T = unknown> extends Promise<T> {
  // `then` and similar methods answer ordinary promises, as their results can't be set from outside.
  static override get [Symbol.species](): PromiseConstructor {
    return Promise;
  }

  /** The value, once the promise is resolved. */
  value?: T;
  resolve: (value: T) => void;
  reject: (error?: unknown) => void;
  private settled?: 'resolved' | 'rejected';

  constructor() {
    let resolvePromise!: (value: T) => void;
    let rejectPromise!: (error?: unknown) => void;
    super((resolve, reject) => {
      resolvePromise = resolve;
      rejectPromise = reject;
    });
    this.resolve = (value) => {
      if (this.settled) return;
      this.settled = 'resolved';
      this.value = value;
      resolvePromise(value);
    };
    this.reject = (error) => {
      if (this.settled) return;
      this.settled = 'rejected';
      rejectPromise(error);
    };
  }

  isResolved(): boolean {
    return this.settled === 'resolved';
  }

  isRejected(): boolean {
    return this.settled === 'rejected';
  }

  isSettled(): boolean {
    return !!this.settled;
  }
}
