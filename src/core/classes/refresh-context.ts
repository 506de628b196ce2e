import { InjectionToken } from '@angular/core';

/** What a page offers to the components inside it, so that they can have its data read again. */
export interface CoreRefreshContext {
  refreshContext(): Promise<void>;
}

export const CORE_REFRESH_CONTEXT = new InjectionToken<CoreRefreshContext>('CORE_REFRESH_CONTEXT');
