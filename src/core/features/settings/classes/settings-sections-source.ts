/*
 * Supplies the sections of the app's settings as items of a routed list, each with the path and
 * the parameters of the page that it opens. The sections are fixed in the code, except that the
 * shared files depend on the platform.
 */
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreConstants } from '@/core/constants';
import { CORE_SHAREDFILES_PAGE_NAME } from '@/core/features/sharedfiles/constants';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CorePlatform } from '@/core/services/platform';

/** A part of the app's settings. */
export interface CoreSettingsSection {
  /** Key of a text. */
  name: string;
  /**
   * The list uses this as the path of the item, so it has to match a route of the settings.
   */
  path: string;
  icon: string;
  params?: CoreNavigationParams;
}

/** The parts of the app's settings. */
export class CoreSettingsSectionsSource extends CoreRoutedItemsManagerSource<CoreSettingsSection> {
  override getItemPath({ path }: CoreSettingsSection): string {
    return path;
  }

  override getItemQueryParams({ params }: CoreSettingsSection): CoreNavigationParams {
    // Sections without parameters give an empty object, so callers needn't handle undefined.
    return params ?? {};
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<CoreSettingsSection>> {
    const sharedFiles: CoreSettingsSection = {
      name: 'core.sharedfiles.sharedfiles',
      path: `${CORE_SHAREDFILES_PAGE_NAME}/list/root`,
      icon: 'fas-folder',
      params: { manage: true },
    };
    // The sections appear in this order. Spreading an empty array adds nothing, so there are four
    // sections in general, and five on iOS, with the shared files just before the last.
    return {
      items: [
        { name: 'core.settings.general', path: 'general', icon: 'fas-wrench' },
        { name: 'core.settings.spaceusage', path: 'spaceusage', icon: 'fas-list-check' },
        { name: 'core.settings.synchronization', path: 'sync', icon: CoreConstants.ICON_SYNC },
        // only on iOS, other apps can share files with this one
        ...(CorePlatform.isIOS() ? [sharedFiles] : []),
        { name: 'core.settings.about', path: 'about', icon: 'fas-id-card' },
      ],
    };
  }
}
