import { Component, Input, ViewChild } from '@angular/core';
import type { Subscription } from 'rxjs';
import { CoreTabsBaseComponent } from '@/core/classes/tabs-base';
import { TABS_BAR_TEMPLATE } from '@/core/classes/tabs-base/bar-template';
import { CoreNavBarButtonsComponent } from '@/core/components/nav-bar-buttons/nav-bar-buttons';
import { type IonRouterOutlet, IonTabs, type ViewDidEnter, type ViewDidLeave } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { setRole } from '@/core/singletons/dom/names';
import type { CoreTabsOutletTabInfo } from './types';

const TEMPLATE = `<ion-tabs class="hide-header">${TABS_BAR_TEMPLATE}</ion-tabs>`;

/** Tabs, each of which has a page of its own. The address tells which one is selected. */
@Component({
  selector: 'core-tabs-outlet',
  template: TEMPLATE,
  styleUrls: ['../../classes/tabs-base/tabs-bar.scss', './tabs-outlet.scss'],
  standalone: false,
})
export class CoreTabsOutletComponent extends CoreTabsBaseComponent<CoreTabsOutletTabInfo> {
  @ViewChild(IonTabs) private ionTabs!: IonTabs;
  private readonly subscriptions: Subscription[] = [];
  /** Whether the page around the tabs was entered before. */
  private existsInNavigationStack = false;
  private lastActiveComponent?: Partial<ViewDidLeave>;
  /** Whether the first tab is only selected when the user comes back to this page. */
  private isPostponed = false;

  private tabList: CoreTabsOutletTabInfo[] = [];

  @Input()
  set tabs(tabs: CoreTabsOutletTabInfo[]) {
    for (const tab of tabs) {
      tab.id ||= `core-tab-outlet-${CoreUtils.getUniqueId('CoreTabsOutletComponent')}`;
      tab.enabled ??= true;
    }
    this.tabList = tabs;
    void this.calculateSlides();
  }

  get tabs(): CoreTabsOutletTabInfo[] {
    return this.tabList;
  }

  override async ngAfterViewInit(): Promise<void> {
    const outlet = this.getOutlet();
    const content = this.element.closest('ion-content');
    // the main part of the page is the page of the tab
    if (content) void setRole(content, 'none');
    this.subscriptions.push(
      outlet.stackDidChange.subscribe(({ enteringView }) => this.onPageEntered(enteringView.url, enteringView.element)),
      outlet.activateEvents.subscribe((component: Partial<ViewDidLeave>) => (this.lastActiveComponent = component)),
    );
    await super.ngAfterViewInit();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
  }

  override ionViewDidEnter(): void {
    super.ionViewDidEnter();
    const outlet = this.getOutlet();
    if (this.isPostponed) void this.initialize();
    // The first time, the page of the tab gets this event by itself.
    if (this.existsInNavigationStack && outlet.isActivated)
      (outlet.component as Partial<ViewDidEnter>).ionViewDidEnter?.();
    this.existsInNavigationStack = true;
  }

  override ionViewDidLeave(): void {
    super.ionViewDidLeave();
    this.lastActiveComponent?.ionViewDidLeave?.();
  }

  /** Where the pages of the tabs are shown. */
  getOutlet(): IonRouterOutlet {
    return this.ionTabs.outlet;
  }

  protected override async loadTab(tab: CoreTabsOutletTabInfo): Promise<boolean> {
    const isFirst = this.selected === undefined;
    this.isPostponed = isFirst && this.isLeft();
    if (this.isPostponed) return false;
    // The app may have been started again while a page was open inside the tab. That page stays open.
    if (isFirst && CoreNavigator.getCurrentPath().startsWith(`${tab.page}/`)) return true;
    // The page without a selected tab is replaced, so that going back doesn't lead there.
    return CoreNavigator.navigate(tab.page, {
      params: tab.pageParams,
      animated: false,
      replace: isFirst,
      keepsDialogs: isFirst,
    });
  }

  protected override calculateInitialTab(): CoreTabsOutletTabInfo | undefined {
    const tab = this.tabs.find(({ page }) => `${CoreNavigator.getCurrentPath()}/`.startsWith(`${page}/`));
    return tab?.enabled ? tab : super.calculateInitialTab();
  }

  protected override recordSelection(tab: CoreTabsOutletTabInfo): void {
    // The page of a tab may exist before the tabs do. Its id has to be that of the tab, as the tab's button refers to
    // it for screen readers.
    const outlet = this.getOutlet();
    const page = outlet.getLastRouteView(outlet.getActiveStackId())?.element;
    if (page) page.id = tab.id ?? '';
    super.recordSelection(tab);
  }

  /** Whether the user has gone to a page outside of the tabs, for example with a link that has opened the app. */
  private isLeft(): boolean {
    const path = `${CoreNavigator.getDestination()}/`;
    return !this.tabs.some(({ page }) => `${page}/`.startsWith(path) || path.startsWith(`${page}/`));
  }

  private onPageEntered(url: string, page: HTMLElement): void {
    if (!this.isCurrentView) return;
    const tab = this.tabs.find((candidate) => candidate.page === url);
    if (tab) page.id = tab.id ?? '';
    if (tab && tab.id !== this.selected) this.recordSelection(tab);
    this.showNavBarButtonsOf(page.tagName);
  }

  /**
   * The pages of all tabs share the header of the page around them. It only shows the buttons of the selected tab's
   * page.
   */
  private showNavBarButtonsOf(pageTag: string): void {
    for (const buttons of this.element.querySelectorAll('ion-router-outlet core-navbar-buttons')) {
      const instance = CoreDirectivesRegistry.resolve(buttons, CoreNavBarButtonsComponent);
      instance?.forceHide(buttons.closest('.ion-page')?.tagName !== pageTag);
    }
  }
}
