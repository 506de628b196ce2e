import { Injectable } from '@angular/core';
import { type CoreDelegateDisplayHandler, type CoreDelegateToDisplay, CoreSortedDelegate } from '@/core/classes/sorted-delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** An entry of the site's preferences: it opens a page or switches something. */
export interface CoreSettingsHandlerData {
  /** Key of a text. */
  title: string;
  icon?: string;
  class?: string;
  /** Path of the page, relative to the preferences. */
  page?: string;
  params?: Record<string, unknown>;
  /** In place of the handler's. */
  priority?: number;
  /** Switches something on or off, in place of opening a page. */
  toggle?(checked: boolean): void;
  toggleChecked?: boolean;
}

export type CoreSettingsHandler = CoreDelegateDisplayHandler<CoreSettingsHandlerData>;
export type CoreSettingsHandlerToDisplay = CoreDelegateToDisplay<CoreSettingsHandlerData>;

/** Features register here what they add to the preferences of a site. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsDelegateService extends CoreSortedDelegate<CoreSettingsHandlerData, CoreSettingsHandler> {
  constructor() {
    super('CoreSettingsDelegate');
  }
}

export const CoreSettingsDelegate = makeSingletonProxy(CoreSettingsDelegateService);
