import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreSettingsDelegate, type CoreSettingsHandlerToDisplay } from '../services/settings-delegate';

/** The entries of a site's preferences. Only those that open a page are items of this list. */
export class CoreSettingsHandlersSource extends CoreRoutedItemsManagerSource<CoreSettingsHandlerToDisplay> {
  /** All entries, including those without a page. */
  handlers: CoreSettingsHandlerToDisplay[] = [];

  override getItemPath({ page }: CoreSettingsHandlerToDisplay): string {
    return page ?? '';
  }

  override getItemQueryParams({ params }: CoreSettingsHandlerToDisplay): CoreNavigationParams {
    return params ?? {};
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<CoreSettingsHandlerToDisplay>> {
    this.handlers = CoreSettingsDelegate.getHandlers();
    return { items: this.handlers.filter(({ page }) => page) };
  }
}
