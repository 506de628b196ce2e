import { type CoreItemsPage, CoreRoutedItemsManagerSource } from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';

/** A part of the app's settings. */
export interface CoreSettingsSection {
  /** Key of a text. */
  name: string;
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
    return params ?? {};
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<CoreSettingsSection>> {
    return { items: [{ name: 'core.settings.general', path: 'general', icon: 'fas-wrench' }] };
  }
}
