import { nextTick } from '@/core/services/utils/promises';
import { CoreInstancesRegistry, type InstanceClass } from './components-registry';
import { CoreLogger } from './logger';

/** An instance that tells when its first rendering is over. */
export interface CoreReadyDirective {
  ready(): Promise<void>;
}

/** The directives and components of the shared kit that live on an element. */
export class CoreDirectivesRegistry extends CoreInstancesRegistry {
  protected static override instances = new WeakMap<Element, object[]>();
  protected static override kind = 'directive';
  private static readonly logger = CoreLogger.getInstance('CoreDirectivesRegistry');

  /** Waits for the first instance of the class on this element. */
  static async waitDirectiveReady<T extends CoreReadyDirective>(element: Element, cls?: InstanceClass<T>): Promise<void> {
    const instance = this.resolve(element, cls);
    if (!instance) {
      this.logger.error(`No instance registered for element ${cls?.name ?? ''}`, element);
      return;
    }
    await instance.ready();
  }

  /** Waits for every instance of the class: on the element or, when the selector does not match it, on its descendants that match. */
  static async waitDirectivesReady<T extends CoreReadyDirective>(
    element: Element,
    selector?: string,
    cls?: InstanceClass<T>,
  ): Promise<void> {
    const elements = !selector || element.matches(selector) ? [element] : Array.from(element.querySelectorAll(selector));
    if (!elements.length) return;

    await Promise.all(elements.flatMap((found) => this.resolveAll(found, cls)).map((instance) => instance.ready()));
    await nextTick(); // what was waited for may let others render
  }
}
