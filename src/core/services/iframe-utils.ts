import { Injectable } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Diagnostics, makeSingletonProxy, Translate, Zone } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';
import { CoreUrl } from '@/core/singletons/url';
import { CoreWindow } from '@/core/singletons/window';
import { type CoreFrameElement, FRAME_TAGS, getContentWindowAndDocument, getFrameUrl, setFrameUrl } from './iframe-utils/frames';
import { isStoredPageUrl, toAppUrl } from './iframe-utils/stored-pages';

export type { CoreFrameElement } from './iframe-utils/frames';

/** A link in a frame, as it is or as a script in the frame describes it. */
export interface CoreFrameLink {
  href: string;
  target?: string;
  /** The address as it is written. */
  originalHref: string;
}

/** What the script in stored pages, and in the frames of iOS, tells. */
interface FrameMessage {
  environment: 'kestroapp';
  context: 'iframe';
  action: 'window_open' | 'link_clicked';
  url?: string;
  name?: string;
  link?: CoreFrameLink;
}

/** What the web view of iOS offers beyond a browser. */
interface IOSWebView {
  WKUserScript?: { addScript(script: { id: string; file: string }): void };
  WKWebViewCookies?: { setCookie(cookie: { name: string; value: string; domain: string }): Promise<void> };
}

const LINKS_SCRIPT = 'assets/js/frame-links.js';
const OFFLINE_CLASS = 'core-iframe-offline-disabled';
const WARNING_CLASS = 'core-iframe-offline-warning';
const AUTO_LOGIN_TIMEOUT = 15000;
const RESIZE_DELAY = 1000;

/** Makes embedded pages behave as a part of the app. */
@Injectable({ providedIn: 'root' })
export class CoreIframeUtilsProvider {
  static readonly FRAME_TAGS = FRAME_TAGS;

  private readonly logger = CoreLogger.getInstance('CoreIframeUtilsProvider');
  private readonly treatedFrames = new WeakSet<CoreFrameElement>();
  private readonly treatedAnchors = new WeakSet<Element>();
  /** While a frame is being logged in. */
  private autoLogin?: CorePromisedValue<void>;

  /** Takes care of a frame, now and whenever it shows another page. */
  treatFrame(frame: CoreFrameElement | null | undefined, isSubframe = false): void {
    if (!frame) return;
    frame.classList.add('core-loading');
    this.treatContent(frame, isSubframe);
    if (this.treatedFrames.has(frame)) return;

    this.treatedFrames.add(frame);
    frame.addEventListener('load', () => {
      const window = this.treatContent(frame, isSubframe);
      frame.classList.remove('core-loading');
      // some pages lay themselves out before they know how large they are
      if (window) setTimeout(() => window.dispatchEvent(new Event('resize')), RESIZE_DELAY);
    });
  }

  /** Replaces a frame that needs the network by a note while there is none. Answers whether it is replaced. */
  checkOnlineFrameInOffline(frame: CoreFrameElement, isSubframe?: boolean): boolean {
    const url = getFrameUrl(frame);
    const isReplaced = frame.classList.contains(OFFLINE_CLASS);
    const isLocal = CoreUrlUtils.isLocalFileUrl(url) || isStoredPageUrl(url);
    if (url && url !== 'about:blank' && !isLocal && !CoreNetwork.isOnline()) {
      if (isReplaced) return true;
      void this.addOfflineWarning(frame, url, isSubframe);
      const subscription = CoreNetwork.onConnectShouldBeStable().subscribe(() => Zone.run(() => {
        if (!this.checkOnlineFrameInOffline(frame, isSubframe)) subscription.unsubscribe();
      }));
      return true;
    }

    if (isReplaced && frame.parentElement) {
      setFrameUrl(frame, url);
      frame.parentElement.querySelector(`.${WARNING_CLASS}`)?.remove();
      frame.classList.remove(OFFLINE_CLASS);
      if (isSubframe) frame.style.display = '';
    }
    return false;
  }

  /** Puts a note before a frame: with a way to its page when the app has that page itself. */
  async addOfflineWarning(frame: CoreFrameElement, url: string, isSubframe?: boolean): Promise<void> {
    const warning = document.createElement('div');
    warning.className = `${WARNING_CLASS} ion-padding ion-text-center`;
    frame.classList.add(OFFLINE_CLASS);
    if (isSubframe) frame.style.display = 'none';

    const username = CoreSites.getCurrentSite()?.getInfo()?.username;
    if (await CoreContentLinksHelper.canHandleLink(url, undefined, username)) {
      warning.append(this.createOpenButton(url, username, isSubframe));
    } else {
      if (!isSubframe) warning.append(Object.assign(document.createElement('div'), { className: 'core-iframe-network-error' }));
      warning.append(Object.assign(document.createElement('p'), { textContent: Translate.instant('core.networkerroriframemsg') }));
    }
    if (frame.classList.contains(OFFLINE_CLASS)) frame.before(warning); // the connection may be back
  }

  /** The address that logs a frame of the current site in. One frame at a time; the others get their own address. */
  async getAutoLoginUrlForIframe(frame: CoreFrameElement, url: string): Promise<string> {
    const site = CoreSites.getCurrentSite();
    if (!site) return url;
    if (this.autoLogin) {
      await this.autoLogin;
      return url;
    }

    const autoLogin = this.autoLogin = new CorePromisedValue<void>();
    const release = (): void => {
      if (this.autoLogin === autoLogin) this.autoLogin = undefined;
      autoLogin.resolve();
    };
    try {
      const loginUrl = await site.getAutoLoginUrl(url, false);
      frame.addEventListener('load', release, { once: true });
      setTimeout(release, AUTO_LOGIN_TIMEOUT);
      return loginUrl;
    } catch (error) {
      release();
      throw error;
    }
  }

  getContentWindowAndDocument(frame: CoreFrameElement): { window: Window | null; document: Document | null } {
    return getContentWindowAndDocument(frame);
  }

  /** Sends the windows that a frame opens the app's way. */
  redefineWindowOpen(frame: CoreFrameElement, contentWindow: Window, contentDocument: Document): void {
    contentWindow.open = (url, name) => {
      void this.windowOpen(String(url), name ?? '', frame);
      return null;
    };
    contentDocument.body?.querySelectorAll<CoreFrameElement>(FRAME_TAGS.join(',')).forEach((subframe) => this.treatFrame(subframe, true));
  }

  /** Sends the links of a frame the app's way. */
  treatFrameLinks(frame: CoreFrameElement, contentDocument: Document): void {
    contentDocument.addEventListener('click', (event) => {
      // of another window: `instanceof` would not know it
      const anchor = event.defaultPrevented ? null : (event.target as Element | null)?.closest?.('a');
      if (!anchor || this.treatedAnchors.has(anchor)) return;
      this.treatedAnchors.add(anchor);
      // after the page's own listeners, which may have dealt with the click
      anchor.addEventListener('click', (click) => void this.linkClicked(anchor, frame, click));
    }, { capture: true });
  }

  /** Opens what a frame wants to open in another window. */
  async windowOpen(url: string, name: string, frame?: CoreFrameElement): Promise<void> {
    const scheme = CoreUrlUtils.getUrlScheme(url);
    if (scheme === 'javascript' || scheme === 'vbscript') return;

    if (!scheme) {
      const frameUrl = frame && getFrameUrl(frame);
      if (!frameUrl) return this.logger.warn('Cannot get iframe src to open relative url', url);
      const { directory } = CoreFile.getFileAndDirectoryFromPath(frameUrl);
      if (!directory) return this.logger.warn('Cannot get iframe dir path to open relative url', url);
      url = CorePath.concatenatePaths(directory, url);
    }

    if (name === '_self') {
      if (!frame) return this.logger.warn('Cannot load URL in iframe because the element was not supplied', url);
      return setFrameUrl(frame, url);
    }
    try {
      await CoreWindow.open(url, name);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /** Opens a link of a frame: in the frame, in the browser, or with another app. */
  async linkClicked(link: HTMLAnchorElement | CoreFrameLink, frame?: CoreFrameElement, event?: Event): Promise<void> {
    const { href, target } = link;
    const originalHref = 'originalHref' in link ? link.originalHref : link.getAttribute('href');
    const protocol = CoreUrl.parse(href)?.protocol;
    if (event?.defaultPrevented || !href || !originalHref || originalHref === '#' || !protocol || protocol === 'javascript') return;
    const staysInFrame = !target || target === '_self';

    if (!CoreUrlUtils.isLocalFileUrl(href)) {
      event?.preventDefault();
      if (frame && staysInFrame && !CoreUrlUtils.isLocalFileUrl(getFrameUrl(frame))) return setFrameUrl(frame, href);
      const site = CoreSites.getCurrentSite();
      await (site ? site.openInBrowserWithAutoLogin(href) : CoreUtils.openInBrowser(href));
    } else if (target && ['_parent', '_top', '_blank'].includes(target)) {
      event?.preventDefault();
      await this.openLocalFile(href);
    } else if (CorePlatform.isIOS() && staysInFrame && frame) {
      event?.preventDefault();
      setFrameUrl(frame, href);
    }
  }

  /** Gives all frames a script that reports their windows and links, as the web view of iOS lets nobody look into them. */
  injectiOSScripts(userScriptWindow: Window): void {
    (userScriptWindow as IOSWebView).WKUserScript?.addScript({
      id: 'CoreIframeUtilsLinksScript',
      file: CorePath.concatenatePaths(CoreFile.getWWWAbsolutePath(), LINKS_SCRIPT),
    });
    userScriptWindow.addEventListener('message', (event) => {
      if (!isStoredPageUrl(event.origin)) void this.handleIframeMessage(event); // those are watched on all devices
    });
  }

  async handleIframeMessage({ data }: MessageEvent<FrameMessage | undefined>): Promise<void> {
    if (data?.environment !== 'kestroapp' || data.context !== 'iframe') return;
    if (data.action === 'window_open') await this.windowOpen(toAppUrl(data.url ?? ''), data.name ?? '');
    else if (data.action === 'link_clicked' && data.link) await this.linkClicked({ ...data.link, href: toAppUrl(data.link.href) });
  }

  /** The web view of iOS accepts cookies of a frame only from a site that has one already. */
  async fixIframeCookies(url: string): Promise<void> {
    if (!CorePlatform.isIOS() || !url || CoreUrlUtils.isLocalFileUrl(url)) return;
    const domain = CoreUrl.parse(url)?.domain;
    if (!domain) return;
    try {
      await (window as IOSWebView).WKWebViewCookies?.setCookie({ name: 'KestroAppCookieForWKWebView', value: '1', domain });
    } catch (error) {
      this.logger.error('Error setting cookie', error);
    }
  }

  /** Whether frames may need a setting of the device to remember who is logged in. */
  shouldDisplayHelp(): boolean {
    return CorePlatform.isIOS() && CorePlatform.getPlatformMajorVersion() >= 14;
  }

  shouldDisplayHelpForUrl(url: string): boolean {
    return this.shouldDisplayHelp() && !CoreUrlUtils.isLocalFileUrl(url);
  }

  openIframeHelpModal(): void {
    void CoreDomUtils.showAlertWithOptions({
      header: Translate.instant('core.settings.ioscookies'),
      message: Translate.instant('core.ioscookieshelp'),
      buttons: [
        { text: Translate.instant('core.cancel'), role: 'cancel' },
        { text: Translate.instant('core.opensettings'), handler: () => Diagnostics.switchToSettings() },
      ],
    });
  }

  private treatContent(frame: CoreFrameElement, isSubframe: boolean): Window | null {
    this.checkOnlineFrameInOffline(frame, isSubframe);
    const { window, document } = getContentWindowAndDocument(frame);
    if (window && document) this.redefineWindowOpen(frame, window, document);
    if (document) this.treatFrameLinks(frame, document);
    return window;
  }

  private createOpenButton(url: string, username?: string, isSubframe?: boolean): HTMLElement {
    const button = document.createElement(isSubframe ? 'a' : 'ion-button');
    if (isSubframe) { // the styles of the app don't reach into a frame
      Object.assign(button.style, {
        display: 'block', padding: '1em', fontWeight: '500', textAlign: 'center', textTransform: 'uppercase', cursor: 'pointer',
      });
    } else {
      Object.assign(button, { expand: 'block', size: 'default' });
    }
    button.textContent = Translate.instant('core.viewembeddedcontent');
    button.addEventListener('click', (event) => {
      event.preventDefault();
      void CoreContentLinksHelper.handleLink(url, username);
    });
    return button;
  }

  private async openLocalFile(url: string): Promise<void> {
    const filename = url.slice(url.lastIndexOf('/') + 1);
    if (!CoreFileHelper.isOpenableInApp({ filename })) {
      const isConfirmed = await CoreUtils.promiseWorks(CoreFileHelper.showConfirmOpenUnsupportedFile(false, { filename }));
      if (!isConfirmed) return;
    }
    try {
      await CoreUtils.openFile(url);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }
}

export const CoreIframeUtils = makeSingletonProxy(CoreIframeUtilsProvider);
