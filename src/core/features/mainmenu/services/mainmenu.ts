import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreLang } from '@/core/services/lang';
import { CorePlatform } from '@/core/services/platform';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Device, makeSingletonProxy } from '@/core/singletons';
import { MAIN_MENU_HANDLER_BADGE_UPDATED, MAIN_MENU_VISIBILITY_UPDATED } from '../constants';
import type { CoreMainMenuCustomItem, CoreMainMenuHandlerToDisplay } from '../types';
import { localizeConfiguredItems, parseCustomItems } from './custom-items';
import { CoreMainMenuDelegate } from './mainmenu-delegate';

export type { CoreMainMenuCustomItem } from '../types';

/** The largest number of buttons in the bar of a phone, whatever its width. */
const MAX_PHONE_ITEMS = 5;

/** Finds out how many tabs the main menu has room for, and which entries a site adds. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuProvider {
  /** The number of handlers with a tab when the width of the window isn't known. */
  static readonly NUM_MAIN_HANDLERS = 4;
  /** In pixels. */
  static readonly ITEM_MIN_WIDTH = 72;
  static readonly MORE_PAGE_NAME = 'more';
  /** Handlers trigger this event when their badge has changed. */
  static readonly MAIN_MENU_HANDLER_BADGE_UPDATED = MAIN_MENU_HANDLER_BADGE_UPDATED;
  static readonly MAIN_MENU_VISIBILITY_UPDATED = MAIN_MENU_VISIBILITY_UPDATED;

  /** The handlers of the menu that have a tab at the moment. */
  async getCurrentMainMenuHandlers(): Promise<CoreMainMenuHandlerToDisplay[]> {
    return this.getTabHandlers(await CoreMainMenuDelegate.getHandlersWhenLoaded());
  }

  /** The handlers of a list that get a tab. The others are on the page "more". */
  getTabHandlers(handlers: CoreMainMenuHandlerToDisplay[]): CoreMainMenuHandlerToDisplay[] {
    return handlers.filter(({ onlyInMore }) => !onlyInMore).slice(0, this.getNumItems());
  }

  /** The number of handlers that get a tab, without the tab "more". */
  getNumItems(): number {
    if (this.isResponsiveMainMenuItemsDisabledInCurrentSite() || !CorePlatform.width())
      return CoreMainMenuProvider.NUM_MAIN_HANDLERS;

    const fitting = (pixels: number): number => Math.floor(pixels / CoreMainMenuProvider.ITEM_MIN_WIDTH);
    const items = CoreScreen.isTablet
      ? fitting(CorePlatform.height())
      : Math.min(fitting(CorePlatform.width()), MAX_PHONE_ITEMS);
    return Math.max(items - 1, 1);
  }

  getTabPlacement(): 'bottom' | 'side' {
    return CoreScreen.isTablet ? 'side' : 'bottom';
  }

  /** Whether a page is the first page of a tab in the main menu. */
  async isMainMenuTab(pageName: string): Promise<boolean> {
    return pageName === CoreMainMenuProvider.MORE_PAGE_NAME || this.isCurrentMainMenuHandler(pageName);
  }

  /** As `isMainMenuTab`, without the tab "more". */
  async isCurrentMainMenuHandler(pageName: string): Promise<boolean> {
    const handlers = await this.getCurrentMainMenuHandlers();
    return handlers.some(({ page }) => (page.startsWith('/') ? page : page.split('/', 1)[0]) === pageName);
  }

  isResponsiveMainMenuItemsDisabledInCurrentSite(): boolean {
    return !!CoreSites.getCurrentSite()?.isFeatureDisabled('NoDelegate_ResponsiveMainMenuItems');
  }

  /** The links that the site and the app's configuration add to the menu. */
  async getCustomMenuItems(siteId?: string): Promise<CoreMainMenuCustomItem[]> {
    return (await Promise.all([this.getCustomMenuItemsFromSite(siteId), this.getCustomItemsFromConfig()])).flat();
  }

  async getCustomMenuItemsFromSite(siteId?: string): Promise<CoreMainMenuCustomItem[]> {
    const site = await CoreSites.getSite(siteId);
    const lines: unknown = site.getStoredConfig('tool_mobile_custommenuitems');
    return typeof lines === 'string'
      ? parseCustomItems(lines, await CoreLang.getCurrentLanguage(), CoreLang.getDefaultLanguage())
      : [];
  }

  async getCustomItemsFromConfig(): Promise<CoreMainMenuCustomItem[]> {
    const items = CoreConstants.CONFIG.customMainMenuItems ?? [];
    const values = {
      devicetype: CorePlatform.isAndroid() ? 'Android' : CorePlatform.isIOS() ? 'iPhone or iPad' : 'Other',
      osversion: Device.version,
    };
    return localizeConfiguredItems(items, await CoreLang.getCurrentLanguage(), CoreLang.getDefaultLanguage()).map(
      (item) => ({ ...item, url: CoreTextUtils.replaceArguments(item.url, values, 'uri') }),
    );
  }
}

export const CoreMainMenu = makeSingletonProxy(CoreMainMenuProvider);
