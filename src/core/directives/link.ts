import {
  Directive,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnInit,
  SecurityContext,
  type SimpleChanges,
} from '@angular/core';
import type { SafeUrl } from '@angular/platform-browser';
import { CoreConstants } from '@/core/constants';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { DomSanitizer } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreUrl } from '@/core/singletons/url';
import { CoreWindow } from '@/core/singletons/window';

/** Decides where a link leads: to a page of the app, a file of the device, a place on the page, or a browser. */
@Directive({ selector: '[core-link]', standalone: false })
export class CoreLinkDirective implements OnInit, OnChanges {
  /** The address; that of the element by default. */
  @Input() href?: string | SafeUrl | null;
  /** Whether the link opens in the app if the app knows its page. */
  @Input({ transform: isOn }) capture = false;
  /**
   * Whether other pages open in the in-app browser and not in that of the system. By default, the settings of the app
   * and the link decide.
   */
  @Input() inApp?: unknown;
  /** Whether the user is logged in automatically on pages of the site. Templates may also pass "no". */
  @Input() autoLogin: boolean | string = true;
  /** Whether to ask before the user leaves the app. */
  @Input({ transform: isNotOff }) showBrowserWarning = true;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges({ href }: SimpleChanges): void {
    // Without an address, screen readers and the keyboard don't treat the element as a link.
    if (!href || !this.href || !(this.element instanceof HTMLAnchorElement)) return;
    const url = this.getUrl() ?? '';
    if (CoreUrlUtils.isFollowable(url)) this.element.href = url;
    // without this, the browser would run an address such as "javascript:…"
    else this.element.removeAttribute('href');
  }

  ngOnInit(): void {
    CoreDom.initializeClickableElementA11y(this.element, (event) => void this.performAction(event));
  }

  private async performAction(event: Event): Promise<void> {
    const url = this.getUrl();
    if (event.defaultPrevented || !url) return;
    event.preventDefault();
    event.stopPropagation();
    if (!CoreUrlUtils.isFollowable(url)) return;

    if (this.capture && (await CoreContentLinksHelper.handleLink(CoreTextUtils.decodeURI(url), undefined, true, true)))
      return;
    await this.navigate(url);
  }

  private getUrl(): string | null {
    const href = typeof this.href === 'object' ? DomSanitizer.sanitize(SecurityContext.URL, this.href) : this.href;
    return href || this.element.getAttribute('href') || this.element.getAttribute('xlink:href');
  }

  private async navigate(url: string): Promise<void> {
    if (CoreUrlUtils.isLocalFileUrl(url)) return this.openLocalFile(url);
    if (url.startsWith('#')) return this.scrollTo(CoreTextUtils.decodeURIComponent(url.slice(1)));
    return CoreCustomURLSchemes.isCustomURL(url) ? CoreCustomURLSchemes.openCustomURL(url) : this.openExternalLink(url);
  }

  private async scrollTo(anchor: string): Promise<void> {
    const content = CoreDom.closest(this.element, 'ion-content');
    const name = CSS.escape(anchor);
    if (content && anchor) await CoreDom.scrollToElement(content, `#${name}, [name="${name}"]`);
  }

  private async openLocalFile(url: string): Promise<void> {
    try {
      await CoreWindow.open(CoreUrl.removeUrlAnchor(url));
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  private async openExternalLink(url: string): Promise<void> {
    const inApp = this.shouldOpenInApp();
    const { showBrowserWarning } = this;
    if (!CoreSites.isLoggedIn()) return this.open(url, inApp);

    const site = CoreSites.getRequiredCurrentSite();
    const address = CoreUrl.toAbsoluteURL(CoreTextUtils.addEndingSlash(site.getURL()), url);
    if (site.isSitePluginFileUrl(address) && (await this.openDownloadingFile(site.getId(), address))) return;

    // The address may contain a key that opens the file without a login. The browser would keep it in its history.
    const plainAddress = CoreUrlUtils.unfixPluginfileURL(address, site.getURL());
    if (CoreUtils.isFalseOrZero(this.autoLogin) || this.autoLogin === 'no') await this.open(plainAddress, inApp);
    else if (inApp) await site.openInAppWithAutoLogin(plainAddress);
    else await site.openInBrowserWithAutoLogin(plainAddress, undefined, { showBrowserWarning });
  }

  private shouldOpenInApp(): boolean {
    if (CoreUtils.notNullOrUndefined(this.inApp)) return isOn(this.inApp);
    const forced = CoreConstants.CONFIG.forceOpenLinksIn;
    return forced ? forced === 'app' : this.element.dataset['openIn'] === 'app';
  }

  private async open(url: string, inApp: boolean): Promise<void> {
    if (inApp) CoreUtils.openInApp(url);
    else await CoreUtils.openInBrowser(url, { showBrowserWarning: this.showBrowserWarning });
  }

  /** If the file is being downloaded, waits for that and opens it. Answers false when it is not being downloaded. */
  private async openDownloadingFile(siteId: string, url: string): Promise<boolean> {
    if (!(await CoreFilepool.isFileDownloadingByUrl(siteId, url))) return false;
    const loading = await CoreDomUtils.showModalLoading();
    const left = loading.allowLeaving();
    try {
      const file = await CoreFilepool.downloadUrl(siteId, url);
      if (!left.aborted) await this.openLocalFile(file);
      return true;
    } catch {
      // after an error, the caller opens the file on the site, unless the user has stopped waiting
      return left.aborted;
    } finally {
      await loading.dismiss();
    }
  }
}
