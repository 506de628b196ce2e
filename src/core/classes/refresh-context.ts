import { InjectionToken } from '@angular/core';

/** Lets the components of a page have the data of the page read again. */
export interface CoreRefreshContext {
  refreshContext(): Promise<void>;
}

export const CORE_REFRESH_CONTEXT = new InjectionToken<CoreRefreshContext>('CORE_REFRESH_CONTEXT');
