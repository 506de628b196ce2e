import { ElementRef, Injector, runInInjectionContext, type Type } from '@angular/core';
import { getSingletonsInjector } from '@/core/singletons';

/**
 * Creates a directive for an element that isn't in any template. The caller also has to call its lifecycle methods,
 * such as `ngOnInit`.
 */
export function createDirective<T>(directive: Type<T>, element: Element): T {
  const injector = Injector.create({
    providers: [{ provide: ElementRef, useValue: new ElementRef(element) }],
    parent: getSingletonsInjector(),
  });
  return runInInjectionContext(injector, () => new directive());
}
