type Method = (...args: never[]) => unknown;

/** A method that answers a promise keeps its type, and with it its type parameters. */
type AsyncMethod<T> = T extends (...args: never[]) => Promise<unknown>
  ? T
  : T extends (...args: infer Args) => infer Result
    ? (...args: Args) => Promise<Awaited<Result>>
    : never;

/** The methods of an object, all of them answering promises. */
export type AsyncObject<T> = {
  [Key in keyof T as T[Key] extends Method ? Key : never]: AsyncMethod<T[Key]>;
};

export interface AsyncInstanceWrapper<T> {
  /** The object, once there is one. */
  getInstance(): Promise<T>;
  setInstance(instance: T): void;
}

/** Holds an object that may not exist yet: calls of its methods wait for it. */
export type AsyncInstance<T> = AsyncInstanceWrapper<T> & AsyncObject<T>;

class Wrapper<T extends object> implements AsyncInstanceWrapper<T> {
  instance?: T;
  private building?: Promise<T>;
  private waiting: ((instance: T) => void)[] = [];

  constructor(private build?: () => T | Promise<T>) {}

  async getInstance(): Promise<T> {
    if (this.instance) return this.instance;
    if (!this.build) return new Promise((resolve) => this.waiting.push(resolve));

    this.building ??= this.runBuild(this.build);
    return this.building;
  }

  setInstance(instance: T): void {
    this.instance = instance;
    this.waiting.splice(0).forEach((resolve) => resolve(instance));
  }

  private async runBuild(build: () => T | Promise<T>): Promise<T> {
    try {
      const built = await build();
      this.instance ??= built;
      return this.instance;
    } finally {
      // the next call tries again, also after a failure
      this.building = undefined;
    }
  }
}

/**
 * Creates an object that stands for another one, which may not exist yet.
 *
 * @param build Makes the real object when it is first needed. Without it, calls wait for `setInstance`.
 */
export function asyncInstance<T extends object>(build?: () => T | Promise<T>): AsyncInstance<T> {
  const wrapper = new Wrapper(build);

  return new Proxy(wrapper, {
    get: (_, name) => {
      if (name === 'getInstance' || name === 'setInstance') return wrapper[name].bind(wrapper);
      // without a method `then`, this object doesn't count as a promise and can be returned from async functions
      if (name === 'then' || typeof name === 'symbol') return undefined;
      return async (...args: unknown[]) => {
        const instance = (wrapper.instance ?? (await wrapper.getInstance())) as Record<
          string,
          (...args: unknown[]) => unknown
        >;
        return instance[name](...args);
      };
    },
  }) as unknown as AsyncInstance<T>;
}
