import { type AfterViewInit, Component, ElementRef, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { NavigationEnd } from '@angular/router';
import { filter, type Subscription } from 'rxjs';
import { CoreTabsHistory } from '@/core/classes/tabs-base/history';
import { type BackButtonEvent, IonTabs } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Router } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { setRole } from '@/core/singletons/dom/names';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { type CoreDeepLink, CoreMainMenuDeepLinkManager, readDeepLink } from '../../classes/deep-link-manager';
import { MAIN_MENU_HANDLER_BADGE_UPDATED, MAIN_MENU_VISIBILITY_UPDATED } from '../../constants';
import { CoreMainMenu, CoreMainMenuProvider } from '../../services/mainmenu';
import { CoreMainMenuDelegate } from '../../services/mainmenu-delegate';
import type { CoreMainMenuHandlerToDisplay } from '../../types';
import { CoreMainMenuRoleTab } from './role-tab';

/** After the pages of the tabs, menus and dialogs; before the app, which closes. */
const BACK_BUTTON_PRIORITY = -10;

/** How long the bar takes to come or go, in milliseconds. */
const BAR_ANIMATION = 500;

/** The window gets its height back some time after the keyboard of iOS has closed. */
const KEYBOARD_DELAY = 250;

/** The frame around all pages of a site: a bar of tabs, each with a history of its own. */
@Component({ selector: 'page-core-mainmenu', templateUrl: './menu.html', styleUrl: './menu.scss', standalone: false })
export class CoreMainMenuPage implements OnInit, AfterViewInit, OnDestroy {
  tabs: CoreMainMenuHandlerToDisplay[] = [];
  allHandlers?: CoreMainMenuHandlerToDisplay[];
  /** Whether the tabs are those of the site. */
  loaded = false;
  showTabs = false;
  tabsPlacement: 'bottom' | 'side' = 'bottom';
  readonly morePageName = CoreMainMenuProvider.MORE_PAGE_NAME;
  /** Whether the first page of the tab is shown, and not one that was opened from it. */
  isMainScreen = false;
  /** Whether an entry that has no tab has a badge. */
  moreBadge = false;
  /** Empty when the bar is at the side, where it always stays. */
  visibility: 'visible' | 'hidden' | '' = 'hidden';
  selectedTab?: string;
  readonly tabAction = new CoreMainMenuRoleTab(this);

  @ViewChild('mainTabs') private mainTabs?: IonTabs;
  @ViewChild('bar', { read: ElementRef }) private bar!: ElementRef<HTMLElement>;

  private readonly logger = CoreLogger.getInstance('CoreMainMenuPage');
  private readonly history = new CoreTabsHistory();
  /** The first tab while it is on its way. */
  private opening?: Promise<void>;
  /** Whether a tab that the user has chosen is on its way. */
  private isSelecting = false;
  private isOver = false;
  /** Where the user was going when he came here. The first tab takes him there. */
  private redirect: CoreDeepLink = {};
  private listeners: { off(): void }[] = [];
  private handlersSubscription?: Subscription;
  private readonly navigationSubscription = Router.events.pipe(filter((event) => event instanceof NavigationEnd))
    .subscribe(() => {
      this.screenChanged();
      if (this.selectedTab) this.namePage({ tab: this.selectedTab }); // another page may have taken the place of the tab's first one
      if (CoreNavigator.isCurrent('/main')) void this.startAgain();
    });

  ngOnInit(): void {
    this.showTabs = true;
    this.redirect = readDeepLink();
    this.screenChanged();

    this.handlersSubscription = CoreMainMenuDelegate.getHandlersObservable().subscribe((handlers) => {
      const previous = this.allHandlers;
      this.allHandlers = handlers;
      void this.updateHandlers(previous);
    });
    this.listeners = [
      CoreEvents.on(MAIN_MENU_HANDLER_BADGE_UPDATED, ({ siteId }) => {
        if (siteId === CoreSites.getCurrentSiteId()) this.updateMoreBadge();
      }),
      CoreDom.onWindowResize(() => void this.updateHandlers()),
      // the page stays until its transition ends, and the menu of the next site may have come by then
      CoreEvents.on(CoreEvents.LOGOUT, () => this.stop()),
    ];
    if (CorePlatform.isIOS()) {
      this.listeners.push(CoreEvents.on(CoreEvents.KEYBOARD_CHANGE, (height) => {
        if (height) return;
        void this.updateHandlers();
        setTimeout(() => void this.updateHandlers(), KEYBOARD_DELAY);
      }));
    }
    document.addEventListener('ionBackButton', this.backButtonClicked);
    CoreEvents.trigger(CoreEvents.MAIN_HOME_LOADED);
  }

  ngAfterViewInit(): void {
    void setRole(this.bar.nativeElement, 'navigation'); // it has more than tabs
  }

  ngOnDestroy(): void {
    this.stop();
  }

  /**
   * Gives each handler its tab, as far as they fit, and opens the first tab when none is open.
   *
   * @param previous The handlers until now, when they have changed.
   */
  async updateHandlers(previous?: CoreMainMenuHandlerToDisplay[]): Promise<void> {
    if (!this.allHandlers) return;
    this.tabsPlacement = CoreMainMenu.getTabPlacement();
    this.updateVisibility();

    // a button that stays keeps its object, so that it is not drawn again
    this.tabs = CoreMainMenu.getTabHandlers(this.allHandlers)
      .map((handler) => this.tabs.find(({ page }) => page === handler.page) ?? handler)
      .sort((a, b) => b.priority - a.priority);
    for (const tab of this.tabs) tab.id ??= `core-mainmenu-${CoreUtils.getUniqueId('CoreMainMenuPage')}`;
    this.updateMoreBadge();

    this.loaded = CoreMainMenuDelegate.areHandlersLoaded();
    const current = CoreNavigator.getCurrentMainMenuTab();
    const isCurrent = ({ page }: CoreMainMenuHandlerToDisplay): boolean => page === current;
    const isRemoved = !!previous?.some(isCurrent) && !this.allHandlers.some(isCurrent);
    if (this.loaded && (isRemoved || (!current && !this.isSelecting))) await this.openFirstTab();
  }

  updateMoreBadge(): void {
    const handlers = this.allHandlers ?? [];
    const shown = CoreMainMenu.getTabHandlers(handlers);
    this.moreBadge = handlers.some((handler) => !!handler.badge && !shown.includes(handler));
  }

  async selectTab(page: string): Promise<void> {
    this.isSelecting = true;
    try {
      await this.mainTabs?.select(page);
    } finally {
      this.isSelecting = false;
    }
  }

  /** Runs before the page moves: who goes back twice in a hurry gets to where he would have got slowly. */
  tabChanged({ tab }: { tab: string }): void {
    this.selectedTab = tab;
    this.history.first ??= tab;
    this.history.add(tab);
  }

  namePage({ tab }: { tab: string }): void {
    const page = this.mainTabs?.outlet.getRootView(tab)?.element;
    if (page) page.id ||= this.tabs.find((candidate) => candidate.page === tab)?.id ?? tab; // the button tells screen readers what it controls
  }

  updateVisibility(): void {
    const visibility = this.tabsPlacement === 'side' ? '' : this.isMainScreen ? 'visible' : 'hidden';
    if (visibility === this.visibility) return;
    this.visibility = visibility;
    void this.notifyVisibilityUpdated();
  }

  currentRouteIsMainMenuRoot(): boolean {
    return !!CoreNavigator.getCurrentRoute({ routeData: { mainMenuTabRoot: CoreNavigator.getCurrentMainMenuTab() } });
  }

  private stop(): void {
    this.isOver = true;
    this.handlersSubscription?.unsubscribe();
    this.navigationSubscription.unsubscribe();
    this.listeners.forEach((listener) => listener.off());
    document.removeEventListener('ionBackButton', this.backButtonClicked);
  }

  private async openFirstTab(): Promise<void> {
    this.opening ??= this.goToFirstTab().finally(() => this.opening = undefined);
    await this.opening;
  }

  private async goToFirstTab(): Promise<void> {
    await CoreUtils.nextTick();
    if (!CoreNavigator.getCurrentPath().startsWith('/main')) return; // the site wants something of the user first

    const [tab] = this.tabs;
    const page = tab?.page ?? this.morePageName;
    this.logger.debug(`Select first tab: ${page}.`);
    const params = { ...this.redirect, ...tab?.pageParams };
    await CoreNavigator.navigateToSitePath(page, { params, preferCurrentTab: false, replace: true }); // nobody goes back to an empty menu
  }

  /**
   * Takes somebody further who was sent here, also while the menu is opening or was open already. The page of the first tab may exist then,
   * and does not look again where the user is going.
   */
  private async startAgain(): Promise<void> {
    this.redirect = readDeepLink();
    await this.opening;
    if (!this.loaded || !CoreNavigator.isCurrent('/main')) return;

    const isOpen = !!this.mainTabs?.outlet.getRootView(this.tabs[0]?.page ?? this.morePageName);
    await this.openFirstTab();
    if (isOpen) new CoreMainMenuDeepLinkManager(this.redirect).treatLink(); // the page may have gone on to a tab of its own
  }

  private screenChanged(): void {
    this.isMainScreen = !this.mainTabs?.outlet.canGoBack();
    this.updateVisibility();
  }

  /** Tells everybody when nothing moves any more. */
  private async notifyVisibilityUpdated(): Promise<void> {
    await CoreUtils.nextTick();
    await CoreUtils.wait(BAR_ANIMATION);
    if (this.isOver) return;
    await CoreUtils.nextTick();
    CoreEvents.trigger(MAIN_MENU_VISIBILITY_UPDATED);
  }

  /** Goes back through the tabs in the order in which they were selected. */
  private readonly backButtonClicked = (event: Event): void => {
    (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, (processNextHandler) => {
      if (!this.currentRouteIsMainMenuRoot()) {
        // the tab's own pages are on their way back, but for one that was opened by its address alone, as after a reload
        if (!this.mainTabs?.outlet.canGoBack()) void CoreNavigator.back();
        return;
      }

      const previous = this.history.goBack(this.selectedTab);
      if (previous === undefined) processNextHandler();
      else void this.selectTab(previous);
    });
  };
}
