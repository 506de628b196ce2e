/*
 * Adapts the tabs of the menu page to the keyboard handling of the base class: it lists them,
 * hands a selection back to the page and tells the direction of the bar.
 */
import { CoreRoleTabBase, type CoreRoleTabInfo } from '@/core/classes/tabs-base';
import { CoreMainMenuProvider } from '../../services/mainmenu';
import type { CoreMainMenuPage } from './menu';

/** Lets people use the bar of the main menu with the keyboard. */
export class CoreMainMenuRoleTab extends CoreRoleTabBase<CoreMainMenuPage> {
  override getSelectableTabs(): CoreRoleTabInfo[] {
    // The page name stands in for a missing id. The tab "more" is added last.
    const tabs = this.componentInstance.tabs.map(({ id, page }) => ({ id: id ?? page, findIndex: page }));
    return [...tabs, { id: CoreMainMenuProvider.MORE_PAGE_NAME, findIndex: CoreMainMenuProvider.MORE_PAGE_NAME }];
  }

  override selectTab(page: string): void {
    void this.componentInstance.selectTab(page);
  }

  override isHorizontal(): boolean {
    return this.componentInstance.tabsPlacement === 'bottom';
  }
}
