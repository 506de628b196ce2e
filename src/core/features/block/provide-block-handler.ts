import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';
import { CoreBlockDelegate } from './services/block-delegate';
import type { CoreBlockHandler } from './types';

/** Registers a handler for a type of block when the app starts. */
export function provideBlockHandler(handler: CoreBlockHandler): EnvironmentProviders {
  return provideAppInitializer(() => void CoreBlockDelegate.registerHandler(handler));
}
