import { Directive, ElementRef, inject, Input, type OnChanges, type OnInit, SecurityContext, type SimpleChanges } from '@angular/core';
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
  /** Default: the element's own address. */
  @Input() href?: string | SafeUrl | null;
  /** Whether to open the link in the app when that knows the page. */
  @Input({ transform: isOn }) capture = false;
  /** Whether another page opens in the in-app browser instead of the system's. Default: as the app's settings and the link say. */
  @Input() inApp?: unknown;
  /** Whether to log the user in on pages of the site. Templates may also say "no". */
  @Input() autoLogin: boolean | string = true;
  /** Whether to ask before the user leaves the app. */
  @Input({ transform: isNotOff }) showBrowserWarning = true;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges({ href }: SimpleChanges): void {
    // A link without an address is none to the keyboard and to screen readers.
    if (!href || !this.href || !(this.element instanceof HTMLAnchorElement)) return;
    const url = this.getUrl() ?? '';
    if (CoreUrlUtils.isFollowable(url)) this.element.href = url;
    else this.element.removeAttribute('href'); // else the browser would run a script that somebody has entered as an address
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

    if (this.capture && await CoreContentLinksHelper.handleLink(CoreTextUtils.decodeURI(url), undefined, true, true)) return;
    await this.navigate(url);
  }

  private getUrl(): string | null {
    const href = typeof this.href === 'object' ? DomSanitizer.sanitize(SecurityContext.URL, this.href) : this.href;
    return href || this.element.getAttribute('href') || this.element.getAttribute('xlink:href');
  }

  private async navigate(url: string): Promise<void> {
    if (CoreUrlUtils.isLocalFileUrl(url)) return this.openLocalFile(url);
    if (url.startsWith('#')) return this.scrollTo(CoreTextUtils.decodeURIComponent(url.slice(1)));
    if (!CoreCustomURLSchemes.isCustomURL(url)) return this.openExternalLink(url);

    try {
      await CoreCustomURLSchemes.handleCustomURL(url);
    } catch (error) {
      CoreCustomURLSchemes.treatHandleCustomURLError(error);
    }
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
    if (site.isSitePluginFileUrl(address) && await this.openDownloadingFile(site.getId(), address)) return;

    // the element may have an address that opens the file without a log-in: a browser would keep it in its history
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

  /** Waits for a file that is on its way and opens it. Answers whether there was one. */
  private async openDownloadingFile(siteId: string, url: string): Promise<boolean> {
    if (!await CoreFilepool.isFileDownloadingByUrl(siteId, url)) return false;
    const loading = await CoreDomUtils.showModalLoading();
    const left = loading.allowLeaving();
    try {
      const file = await CoreFilepool.downloadUrl(siteId, url);
      if (!left.aborted) await this.openLocalFile(file);
      return true;
    } catch {
      return left.aborted; // the site has it still
    } finally {
      await loading.dismiss();
    }
  }
}
