import { type CoreItemsPage, CoreRoutedItemsManagerSource } from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreSettingsDelegate, type CoreSettingsHandlerToDisplay } from '../services/settings-delegate';

/** The entries of the site's preferences. Those that open a page are its items. */
export class CoreSettingsHandlersSource extends CoreRoutedItemsManagerSource<CoreSettingsHandlerToDisplay> {
  /** Also those without a page. */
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
