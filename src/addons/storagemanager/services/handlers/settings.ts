/*
 * Describes the entry that leads from the site's preferences to the storage page: its icon, title
 * and target.
 */
import { Injectable } from '@angular/core';
import type { CoreSettingsHandler, CoreSettingsHandlerData } from '@/core/features/settings/services/settings-delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens the downloads from the preferences of the site. */
@Injectable({ providedIn: 'root' })
export class AddonStorageManagerSettingsHandlerService implements CoreSettingsHandler {
  /**
   * Must match the path of the courses page in the lazy module, or the entry leads nowhere.
   */
  static readonly PAGE_NAME = 'storage';

  readonly name = 'AddonStorageManager';
  readonly priority = 400;

  /**
   * Depends on nothing, so the entry is there for every site.
   */
  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData(): CoreSettingsHandlerData {
    return {
      icon: 'fas-box-archive',
      title: 'addon.storagemanager.managedownloads',
      page: AddonStorageManagerSettingsHandlerService.PAGE_NAME,
      class: 'addon-storagemanager-settings-handler',
    };
  }
}

export const AddonStorageManagerSettingsHandler = makeSingletonProxy(AddonStorageManagerSettingsHandlerService);
