import { ElementRef, Injector, runInInjectionContext, type Type } from '@angular/core';
import { getSingletonsInjector } from '@/core/singletons';

/** Makes a directive for an element that no template knows of. Whoever makes it also calls its life-cycle hooks. */
export function createDirective<T>(directive: Type<T>, element: Element): T {
  const injector = Injector.create({
    providers: [{ provide: ElementRef, useValue: new ElementRef(element) }],
    parent: getSingletonsInjector(),
  });
  return runInInjectionContext(injector, () => new directive());
}
