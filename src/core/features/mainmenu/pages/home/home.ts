/*
 * Shows the tabs that features have registered for the home page and passes a pending deep link on
 * at the right moment. The link manager is created before the subscription, as the first list of
 * handlers may already need it. Each list rebuilds `tabs` by priority; the link is then handled
 * when a tab is selected or, if loading ends without tabs, at once.
 */
import { Component, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import type { Subscription } from 'rxjs';
import { CoreTabsOutletComponent } from '@/core/components/tabs-outlet/tabs-outlet';
import type { CoreTabsOutletTabInfo } from '@/core/components/tabs-outlet/types';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreMainMenuDeepLinkManager } from '../../classes/deep-link-manager';
import { CoreMainMenuHomeHandlerService } from '../../services/handlers/mainmenu';
import { CoreMainMenuHomeDelegate } from '../../services/home-delegate';
import type { CoreMainMenuHandlerToDisplay } from '../../types';

/** The first tab of the main menu. Features can add tabs inside it. */
@Component({
  selector: 'page-core-mainmenu-home',
  templateUrl: './home.html',
  styleUrl: './home.scss',
  standalone: false,
})
export class CoreMainMenuHomePage implements OnInit, OnDestroy {
  siteName = '';
  tabs: CoreTabsOutletTabInfo[] = [];
  loaded = false;

  /**
   * Undefined until the outlet has been drawn, hence the optional calls.
   */
  @ViewChild(CoreTabsOutletComponent) private tabsOutlet?: CoreTabsOutletComponent;

  private deepLinkManager?: CoreMainMenuDeepLinkManager;
  private handlersSubscription?: Subscription;
  /**
   * Bound to the site that is current when the page is created, and ended with the page.
   */
  private readonly siteObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => void this.loadSiteName(),
    CoreSites.getCurrentSiteId(),
  );

  ngOnInit(): void {
    this.deepLinkManager = new CoreMainMenuDeepLinkManager();
    void this.loadSiteName();
    this.handlersSubscription = CoreMainMenuHomeDelegate.getHandlersObservable().subscribe((handlers) =>
      this.initHandlers(handlers),
    );
  }

  ngOnDestroy(): void {
    this.handlersSubscription?.unsubscribe();
    this.siteObserver.off();
  }

  /**
   * Ionic calls these hooks on the page itself and not on components inside it, so they are passed
   * on to the outlet.
   */
  ionViewDidEnter(): void {
    this.tabsOutlet?.ionViewDidEnter();
  }

  ionViewDidLeave(): void {
    this.tabsOutlet?.ionViewDidLeave();
  }

  /**
   * Titles identify the tabs from one list to the next, so they have to differ. The list is copied
   * first, as sorting would reorder the one that was delivered.
   */
  initHandlers(handlers: CoreMainMenuHandlerToDisplay[]): void {
    // When a tab stays, its object is kept. With a new object, its page would be opened again.
    this.tabs = [...handlers]
      .sort((a, b) => b.priority - a.priority)
      .map((handler) => this.tabs.find(({ title }) => title === handler.title) ?? toTab(handler));
    // An empty list isn't final while handlers are loading, so the link is held back until then.
    this.loaded = CoreMainMenuHomeDelegate.areHandlersLoaded();
    // without tabs, no page opens that would handle the link
    if (this.loaded && !this.tabs.length) this.deepLinkManager?.treatLink();
  }

  async loadSiteName(): Promise<void> {
    this.siteName = (await CoreSites.getRequiredCurrentSite().getSiteName()) || '';
  }

  tabSelected(): void {
    this.deepLinkManager?.treatLink();
  }
}

function toTab({
  page,
  pageParams,
  title,
  class: cssClass,
  icon,
  badge,
}: CoreMainMenuHandlerToDisplay): CoreTabsOutletTabInfo {
  // The outlet gets a full address: the page `site` becomes `/main/home/site`.
  return {
    page: `/main/${CoreMainMenuHomeHandlerService.PAGE_NAME}/${page}`,
    pageParams,
    title,
    class: cssClass,
    icon,
    badge,
  };
}
