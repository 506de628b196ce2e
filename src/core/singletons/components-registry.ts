/** A class whose instances can be found. It may be abstract. */
export type InstanceClass<T> = abstract new (...args: never[]) => T;

/** Stores which instances belong to each element. They are removed together with their element. */
export abstract class CoreInstancesRegistry {
  protected static instances: WeakMap<Element, object[]>;
  protected static kind: string;

  static register(element: Element, instance: object): void {
    const instances = this.instances.get(element);
    if (instances) instances.push(instance);
    else this.instances.set(element, [instance]);
  }

  /** The first instance of a class on an element. Without a class, the first instance. */
  static resolve<T extends object>(element?: Element | null, cls?: InstanceClass<T>): T | null {
    return this.resolveAll(element, cls)[0] ?? null;
  }

  static resolveAll<T extends object>(element?: Element | null, cls?: InstanceClass<T>): T[] {
    const instances = (element && this.instances.get(element)) ?? [];
    return instances.filter((instance): instance is T => !cls || instance instanceof cls);
  }

  /** As `resolve`, but throws when there is none. */
  static require<T extends object>(element: Element, cls?: InstanceClass<T>): T {
    const instance = this.resolve(element, cls);
    if (!instance) throw new Error(`Couldn't resolve ${this.kind} instance`);
    return instance;
  }
}

/** The components that live on an element. */
export class CoreComponentsRegistry extends CoreInstancesRegistry {
  protected static override instances = new WeakMap<Element, object[]>();
  protected static override kind = 'component';
}
