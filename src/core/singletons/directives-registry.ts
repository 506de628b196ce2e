import { nextTick } from '@/core/services/utils/promises';
import { CoreInstancesRegistry, type InstanceClass } from './components-registry';
import { CoreLogger } from './logger';

/** An instance that tells when it was drawn for the first time. */
export interface CoreReadyDirective {
  ready(): Promise<void>;
}

/** Stores which shared directives and components belong to each element. */
export class CoreDirectivesRegistry extends CoreInstancesRegistry {
  protected static override instances = new WeakMap<Element, object[]>();
  protected static override kind = 'directive';
  private static readonly logger = CoreLogger.getInstance('CoreDirectivesRegistry');

  /** Waits until the first instance of the class on this element is drawn. */
  static async waitDirectiveReady<T extends CoreReadyDirective>(
    element: Element,
    cls?: InstanceClass<T>,
  ): Promise<void> {
    const instance = this.resolve(element, cls);
    if (!instance) {
      this.logger.error(`No instance registered for element ${cls?.name ?? ''}`, element);
      return;
    }
    await instance.ready();
  }

  /**
   * Waits until all instances of the class are drawn: those on the element itself if it matches the selector, otherwise
   * those on all matching elements inside it.
   */
  static async waitDirectivesReady<T extends CoreReadyDirective>(
    element: Element,
    selector?: string,
    cls?: InstanceClass<T>,
  ): Promise<void> {
    const elements =
      !selector || element.matches(selector) ? [element] : Array.from(element.querySelectorAll(selector));
    if (!elements.length) return;

    await Promise.all(elements.flatMap((found) => this.resolveAll(found, cls)).map((instance) => instance.ready()));
    // when they are drawn, other elements may be drawn after them
    await nextTick();
  }
}
