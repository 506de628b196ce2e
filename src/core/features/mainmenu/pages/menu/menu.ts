import {
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import { NavigationEnd } from '@angular/router';
import { filter, type Subscription } from 'rxjs';
import { CoreTabsHistory } from '@/core/classes/tabs-base/history';
import { type BackButtonEvent, IonTabs, NavController } from '@/core/ionic';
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

/**
 * Priority for the device's back button: lower than that of the tabs' pages, menus and dialogs, and higher than that of
 * the app, which closes.
 */
const BACK_BUTTON_PRIORITY = -10;

/** How long the bar takes to slide in or out, in milliseconds. */
const BAR_ANIMATION = 500;

/** On iOS, the window only gets its full height back some time after the keyboard has closed. In milliseconds. */
const KEYBOARD_DELAY = 250;

/** The main menu: a bar of tabs. Each tab has its own history of pages. */
@Component({ selector: 'page-core-mainmenu', templateUrl: './menu.html', styleUrl: './menu.scss', standalone: false })
export class CoreMainMenuPage implements OnInit, AfterViewInit, OnDestroy {
  tabs: CoreMainMenuHandlerToDisplay[] = [];
  allHandlers?: CoreMainMenuHandlerToDisplay[];
  /** Whether the tabs of the current site have loaded. */
  loaded = false;
  showTabs = false;
  tabsPlacement: 'bottom' | 'side' = 'bottom';
  readonly morePageName = CoreMainMenuProvider.MORE_PAGE_NAME;
  /** Whether the first page of the tab is shown, and not a page that was opened from it. */
  isMainScreen = false;
  /** Whether one of the entries without a tab has a badge. */
  moreBadge = false;
  /** Empty when the menu is at the side, where it is always visible. */
  visibility: 'visible' | 'hidden' | '' = 'hidden';
  selectedTab?: string;
  readonly tabAction = new CoreMainMenuRoleTab(this);

  @ViewChild('mainTabs') private mainTabs?: IonTabs;
  @ViewChild('bar', { read: ElementRef }) private bar!: ElementRef<HTMLElement>;

  private readonly logger = CoreLogger.getInstance('CoreMainMenuPage');
  private readonly pages = inject(NavController);
  private readonly history = new CoreTabsHistory();
  /** Where the user was in each tab. */
  private readonly addresses = new Map<string, string>();
  /** Ends when the first tab is open. Undefined when it is not being opened. */
  private opening?: Promise<void>;
  /** Whether a tab is being opened that the user has selected. */
  private isSelecting = false;
  private isOver = false;
  /** The page that the user wanted to open when the menu appeared. The first tab opens it. */
  private redirect: CoreDeepLink = {};
  private listeners: { off(): void }[] = [];
  private handlersSubscription?: Subscription;
  private readonly navigationSubscription = Router.events
    .pipe(filter((event) => event instanceof NavigationEnd))
    .subscribe(() => {
      this.screenChanged();
      const tab = CoreNavigator.getCurrentMainMenuTab();
      if (tab) this.addresses.set(tab, Router.url);
      // another page may have replaced the first page of the tab
      if (this.selectedTab) this.namePage({ tab: this.selectedTab });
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
      // This page exists until it has slid out. The menu of the next account may have been created by then.
      CoreEvents.on(CoreEvents.LOGOUT, () => this.stop()),
    ];
    if (CorePlatform.isIOS()) {
      this.listeners.push(
        CoreEvents.on(CoreEvents.KEYBOARD_CHANGE, (height) => {
          if (height) return;
          void this.updateHandlers();
          setTimeout(() => void this.updateHandlers(), KEYBOARD_DELAY);
        }),
      );
    }
    document.addEventListener('ionBackButton', this.backButtonClicked);
    CoreEvents.trigger(CoreEvents.MAIN_HOME_LOADED);
  }

  ngAfterViewInit(): void {
    // "navigation" and not "tablist", as the bar also has other elements
    void setRole(this.bar.nativeElement, 'navigation');
  }

  ngOnDestroy(): void {
    this.stop();
  }

  /**
   * Selects the handlers that get a tab, and opens the first tab if none is open.
   *
   * @param previous The handlers before a change.
   */
  async updateHandlers(previous?: CoreMainMenuHandlerToDisplay[]): Promise<void> {
    if (!this.allHandlers) return;
    this.tabsPlacement = CoreMainMenu.getTabPlacement();
    this.updateVisibility();

    // When a tab stays, its object is kept, so that its button isn't drawn again.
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
    // Ionic 9.0.5 only knows the address of the page itself, and would close the item that is open beside a list.
    const address = page === this.selectedTab ? undefined : this.addresses.get(page);
    this.isSelecting = true;
    try {
      if (address) await this.pages.navigateRoot(address, { animated: true, animationDirection: 'back' });
      else await this.mainTabs?.select(page);
    } finally {
      this.isSelecting = false;
    }
  }

  /** Called before the page slides in. So the history is right even if the user goes back several times quickly. */
  tabChanged({ tab }: { tab: string }): void {
    this.selectedTab = tab;
    this.history.first ??= tab;
    this.history.add(tab);
  }

  namePage({ tab }: { tab: string }): void {
    const page = this.mainTabs?.outlet.getRootView(tab)?.element;
    // the tab's button refers to this id, so that screen readers know what it controls
    if (page) page.id ||= this.tabs.find((candidate) => candidate.page === tab)?.id ?? tab;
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
    this.opening ??= this.goToFirstTab().finally(() => (this.opening = undefined));
    await this.opening;
  }

  private async goToFirstTab(): Promise<void> {
    await CoreUtils.nextTick();
    // the site has opened another page first, for example to change the password
    if (!CoreNavigator.getCurrentPath().startsWith('/main')) return;

    const [tab] = this.tabs;
    const page = tab?.page ?? this.morePageName;
    this.logger.debug(`Select first tab: ${page}.`);
    const params = { ...this.redirect, ...tab?.pageParams };
    // the empty menu is replaced, so that going back doesn't lead there
    await CoreNavigator.navigateToSitePath(page, { params, preferCurrentTab: false, replace: true });
  }

  /**
   * Opens the page of a new link while the menu is open or is opening. The page of the first tab may exist already, and
   * doesn't read the link again.
   */
  private async startAgain(): Promise<void> {
    this.redirect = readDeepLink();
    await this.opening;
    if (!this.loaded || !CoreNavigator.isCurrent('/main')) return;

    const isOpen = !!this.mainTabs?.outlet.getRootView(this.tabs[0]?.page ?? this.morePageName);
    await this.openFirstTab();
    // the first page was open already, so it doesn't open the link itself
    if (isOpen) new CoreMainMenuDeepLinkManager(this.redirect).treatLink();
  }

  private screenChanged(): void {
    this.isMainScreen = !this.mainTabs?.outlet.canGoBack();
    this.updateVisibility();
  }

  /** Triggers the event as soon as the bar has stopped moving. */
  private async notifyVisibilityUpdated(): Promise<void> {
    await CoreUtils.nextTick();
    await CoreUtils.wait(BAR_ANIMATION);
    if (this.isOver) return;
    await CoreUtils.nextTick();
    CoreEvents.trigger(MAIN_MENU_VISIBILITY_UPDATED);
  }

  /** The device's back button goes back through the tabs in the order in which they were selected. */
  private readonly backButtonClicked = (event: Event): void => {
    (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, (processNextHandler) => {
      if (!this.currentRouteIsMainMenuRoot()) {
        // When the tab has pages to go back to, its outlet does that. After a reload, it has none, and the first page
        // of the tab is opened here.
        if (!this.mainTabs?.outlet.canGoBack()) void CoreNavigator.back();
        return;
      }

      const previous = this.history.goBack(this.selectedTab);
      if (previous === undefined) processNextHandler();
      else void this.selectTab(previous);
    });
  };
}
