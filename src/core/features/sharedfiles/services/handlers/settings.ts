/*
 * Describes a preferences entry that is enabled on iOS only and leads to the list page. Its route
 * parameters turn on renaming and deleting, and hide the choice of another account.
 */
import { Injectable } from '@angular/core';
import type { CoreSettingsHandler, CoreSettingsHandlerData } from '@/core/features/settings/services/settings-delegate';
import { CorePlatform } from '@/core/services/platform';
import { makeSingletonProxy } from '@/core/singletons';
import { CORE_SHAREDFILES_PAGE_NAME } from '../../constants';

/** Adds the shared files of the current account to its preferences. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesSettingsHandlerService implements CoreSettingsHandler {
  readonly name = 'CoreSharedFiles';
  readonly priority = 200;

  async isEnabled(): Promise<boolean> {
    return CorePlatform.isIOS();
  }

  getDisplayData(): CoreSettingsHandlerData {
    // The last segment, root, fills the :hash parameter of the route list/:hash, which would not
    // match without it. The list page does not read it.
    return {
      icon: 'fas-folder',
      title: 'core.sharedfiles.sharedfiles',
      page: `${CORE_SHAREDFILES_PAGE_NAME}/list/root`,
      params: { manage: true, hideSitePicker: true },
      class: 'core-sharedfiles-settings-handler',
    };
  }
}

export const CoreSharedFilesSettingsHandler = makeSingletonProxy(CoreSharedFilesSettingsHandlerService);
