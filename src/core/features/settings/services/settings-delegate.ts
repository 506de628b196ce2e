import { Injectable } from '@angular/core';
import {
  type CoreDelegateDisplayHandler,
  type CoreDelegateToDisplay,
  CoreSortedDelegate,
} from '@/core/classes/sorted-delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** An entry of the site's preferences. It opens a page, or is a switch. */
export interface CoreSettingsHandlerData {
  /** Key of a text. */
  title: string;
  icon?: string;
  class?: string;
  /** Path of the page, relative to the preferences. */
  page?: string;
  params?: Record<string, unknown>;
  /** Replaces the priority of the handler. */
  priority?: number;
  /** Called when the user changes the switch. Without it, the entry opens a page. */
  toggle?(checked: boolean): void;
  toggleChecked?: boolean;
}

export type CoreSettingsHandler = CoreDelegateDisplayHandler<CoreSettingsHandlerData>;
export type CoreSettingsHandlerToDisplay = CoreDelegateToDisplay<CoreSettingsHandlerData>;

/** Features register their entries in the preferences of a site here. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsDelegateService extends CoreSortedDelegate<CoreSettingsHandlerData, CoreSettingsHandler> {
  constructor() {
    super('CoreSettingsDelegate');
  }
}

export const CoreSettingsDelegate = makeSingletonProxy(CoreSettingsDelegateService);
