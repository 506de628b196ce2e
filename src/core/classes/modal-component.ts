import { Directive, ElementRef, inject } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';

/** Base of the components that report a result when they close, such as those shown in a bottom sheet. */
@Directive()
export abstract class CoreModalComponent<T = unknown> {
  readonly result = new CorePromisedValue<T>();

  constructor() {
    CoreDirectivesRegistry.register(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, this);
  }

  /** Closes the component with a result, or with an error. */
  close(result: T | Error): void {
    if (result instanceof Error) this.result.reject(result);
    else this.result.resolve(result);
  }
}
