import { createNgModule, type InjectionToken, type Injector, type Type } from '@angular/core';

/**
 * The handlers that modules bring, for a delegate that registers them itself. So each has a module that says that it is there, and none of
 * them is loaded before its delegate.
 *
 * @param module Gathers the modules.
 * @param token Under which they provide their handlers.
 */
export function createHandlers<Handler>(injector: Injector, module: Type<unknown>, token: InjectionToken<Handler[]>): Handler[] {
  return createNgModule(module, injector).injector.get(token);
}
