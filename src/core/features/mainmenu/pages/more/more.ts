/*
 * Shows the menu entries that have no tab, the links added by the site or the app, and a QR
 * scanner. The delegate sends its list of handlers, perhaps several times while it loads, and
 * `initHandlers` removes those that have a tab. A resize repeats this step with the stored list,
 * because the number of tabs depends on the window. The custom links are loaded separately, and
 * again when the language or the site changes.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import type { Subscription } from 'rxjs';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreMainMenuDeepLinkManager } from '../../classes/deep-link-manager';
import { CoreMainMenu } from '../../services/mainmenu';
import { CoreMainMenuDelegate } from '../../services/mainmenu-delegate';
import type { CoreMainMenuCustomItem, CoreMainMenuHandlerToDisplay } from '../../types';

const ABSOLUTE_URL = /^[^:]{2,}:\/\/[^ ]+$/i;

/** The last tab of the main menu. It lists all entries that have no tab. */
@Component({
  selector: 'page-core-mainmenu-more',
  templateUrl: './more.html',
  styleUrl: './more.scss',
  standalone: false,
})
export class CoreMainMenuMorePage implements OnInit, OnDestroy {
  /**
   * The last complete list from the delegate, including entries with a tab, so that a resize can
   * divide it again.
   */
  allHandlers?: CoreMainMenuHandlerToDisplay[];
  /** The entries without a tab. */
  handlers?: CoreMainMenuHandlerToDisplay[];
  /**
   * Can still be false while `handlers` already has entries, as the delegate sends them one by
   * one.
   */
  handlersLoaded = false;
  customItems?: CoreMainMenuCustomItem[];
  /**
   * Worked out once, when the page is created. Without a current site, only the device decides.
   */
  readonly showScanQR =
    CoreUtils.canScanQR() && !CoreSites.getCurrentSite()?.isFeatureDisabled('CoreMainMenuDelegate_QrReader');

  private readonly logger = CoreLogger.getInstance('CoreMainMenuMorePage');
  private handlersSubscription?: Subscription;
  /**
   * These listeners start with the constructor, not with ngOnInit, so ngOnDestroy must remove them
   * even if the page was never initialised.
   */
  private readonly listeners: { off(): void }[] = [
    CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, () => void this.loadCustomMenuItems()),
    CoreEvents.on(CoreEvents.SITE_UPDATED, () => void this.loadCustomMenuItems(), CoreSites.getCurrentSiteId()),
    CoreDom.onWindowResize(() => this.initHandlers()),
  ];

  constructor() {
    void this.loadCustomMenuItems();
  }

  ngOnInit(): void {
    this.handlersSubscription = CoreMainMenuDelegate.getHandlersObservable().subscribe((handlers) => {
      this.allHandlers = handlers;
      this.initHandlers();
    });
    new CoreMainMenuDeepLinkManager().treatLink();
  }

  ngOnDestroy(): void {
    this.handlersSubscription?.unsubscribe();
    this.listeners.forEach((listener) => listener.off());
  }

  /**
   * Does nothing if a resize comes before the first list. On a phone 360 pixels wide four handlers
   * get tabs, so of six ordinary handlers the last two stay here.
   */
  initHandlers(): void {
    if (!this.allHandlers) return;
    const inTabs = CoreMainMenu.getTabHandlers(this.allHandlers);
    // This compares objects, not names. It works because `getTabHandlers` returns the same objects
    // that it was given.
    this.handlers = this.allHandlers.filter((handler) => !inTabs.includes(handler));
    this.handlersLoaded = CoreMainMenuDelegate.areHandlersLoaded();
  }

  /**
   * Catches its own errors, so callers needn't wait for the promise.
   */
  async loadCustomMenuItems(): Promise<void> {
    try {
      this.customItems = await CoreMainMenu.getCustomMenuItems();
    } catch (error) {
      this.logger.warn('The links of the site could not be read', error); // the links that are shown stay
    }
  }

  openHandler({ page, pageParams }: CoreMainMenuHandlerToDisplay): void {
    void CoreNavigator.navigateToSitePath(page, { params: pageParams });
  }

  openItem({ label, url }: CoreMainMenuCustomItem): void {
    void CoreNavigator.navigateToSitePath('viewer/iframe', { params: { title: label, url } });
  }

  openSettings(): void {
    void CoreNavigator.navigateToSitePath('settings');
  }

  async scanQR(): Promise<void> {
    const text = await CoreUtils.scanQR();
    if (!text) return;

    if (CoreCustomURLSchemes.isCustomURL(text)) {
      void CoreCustomURLSchemes.openCustomURL(text);
    } else if (ABSOLUTE_URL.test(text)) {
      await CoreSites.visitLink(text, { checkRoot: true, openBrowserRoot: true });
    } else {
      const content = CoreTextUtils.escapeHTML(text); // the viewer shows the text as HTML
      await CoreTextUtils.viewText(Translate.instant('core.qrscanner'), content, { displayCopyButton: true });
    }
  }
}
