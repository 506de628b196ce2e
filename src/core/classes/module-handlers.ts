import { createNgModule, type InjectionToken, type Injector, type Type } from '@angular/core';

/**
 * Creates the handlers that modules provide, for a delegate that registers them itself. That way, each handler has a
 * module that stands for it, and the handlers are loaded no earlier than their delegate.
 *
 * @param module Imports the modules of all handlers.
 * @param token The token under which the modules provide their handlers.
 */
export function createHandlers<Handler>(
  injector: Injector,
  module: Type<unknown>,
  token: InjectionToken<Handler[]>,
): Handler[] {
  return createNgModule(module, injector).injector.get(token);
}
