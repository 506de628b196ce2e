import { Injectable } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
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
import {
  type CoreFrameElement,
  FRAME_TAGS,
  getContentWindowAndDocument,
  getFrameUrl,
  setFrameUrl,
} from './iframe-utils/frames';
import { isStoredPageUrl, toAppUrl } from './iframe-utils/stored-pages';

export type { CoreFrameElement } from './iframe-utils/frames';

/** A link in a frame: the element itself, or its data as a script in the frame has sent them. */
export interface CoreFrameLink {
  href: string;
  target?: string;
  /** The address as it is written in the page. */
  originalHref: string;
}

/** The messages of the script that runs in stored pages and, on iOS, in all frames. */
interface FrameMessage {
  environment: 'kestroapp';
  context: 'iframe';
  action: 'window_open' | 'link_clicked';
  url?: string;
  name?: string;
  link?: CoreFrameLink;
}

/** Functions that the web view of iOS has and browsers don't. */
interface IOSWebView {
  WKUserScript?: { addScript(script: { id: string; file: string }): void };
  WKWebViewCookies?: { setCookie(cookie: { name: string; value: string; domain: string }): Promise<void> };
}

const LINKS_SCRIPT = 'assets/js/frame-links.js';
const OFFLINE_CLASS = 'core-iframe-offline-disabled';
const WARNING_CLASS = 'core-iframe-offline-warning';
const AUTO_LOGIN_TIMEOUT = 15000;
const RESIZE_DELAY = 1000;

/** Makes pages in frames work as parts of the app. */
@Injectable({ providedIn: 'root' })
export class CoreIframeUtilsProvider {
  static readonly FRAME_TAGS = FRAME_TAGS;

  private readonly logger = CoreLogger.getInstance('CoreIframeUtilsProvider');
  private readonly treatedFrames = new WeakSet<CoreFrameElement>();
  private readonly treatedAnchors = new WeakSet<Element>();
  /** Only set while a frame is getting an address that logs the user in. */
  private autoLogin?: CorePromisedValue<void>;
  /** An address that logs the user in, and that no frame has loaded. Sites give the next one only minutes later. */
  private unusedLogin?: { site: CoreSite; url: string };

  /** Prepares a frame, now and each time that it shows another page. */
  treatFrame(frame: CoreFrameElement | null | undefined, isSubframe = false): void {
    if (!frame) return;
    frame.classList.add('core-loading');
    this.treatContent(frame, isSubframe);
    if (this.treatedFrames.has(frame)) return;

    this.treatedFrames.add(frame);
    frame.addEventListener('load', () => {
      const window = this.treatContent(frame, isSubframe);
      frame.classList.remove('core-loading');
      // some pages compute their layout before the frame has its size, so they are told to do it again
      if (window) setTimeout(() => tellSize(frame), RESIZE_DELAY);
    });
  }

  /** Without a connection, replaces a frame with an online page by a note. Answers whether the frame is replaced. */
  checkOnlineFrameInOffline(frame: CoreFrameElement, isSubframe?: boolean): boolean {
    const url = getFrameUrl(frame);
    const isReplaced = frame.classList.contains(OFFLINE_CLASS);
    const isLocal = CoreUrlUtils.isLocalFileUrl(url) || isStoredPageUrl(url);
    if (url && url !== 'about:blank' && !isLocal && !CoreNetwork.isOnline()) {
      if (isReplaced) return true;
      void this.addOfflineWarning(frame, url, isSubframe);
      const subscription = CoreNetwork.onConnectShouldBeStable().subscribe(() =>
        Zone.run(() => {
          if (!this.checkOnlineFrameInOffline(frame, isSubframe)) subscription.unsubscribe();
        }),
      );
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

  /** Adds a note before a frame. If the app has a page for the same address, the note has a link to it. */
  async addOfflineWarning(frame: CoreFrameElement, url: string, isSubframe?: boolean): Promise<void> {
    const warning = document.createElement('div');
    warning.className = `${WARNING_CLASS} ion-padding ion-text-center`;
    frame.classList.add(OFFLINE_CLASS);
    if (isSubframe) frame.style.display = 'none';

    const username = CoreSites.getCurrentSite()?.getInfo()?.username;
    if (await CoreContentLinksHelper.canHandleLink(url, undefined, username)) {
      warning.append(this.createOpenButton(url, username, isSubframe));
    } else {
      if (!isSubframe)
        warning.append(Object.assign(document.createElement('div'), { className: 'core-iframe-network-error' }));
      warning.append(
        Object.assign(document.createElement('p'), { textContent: Translate.instant('core.networkerroriframemsg') }),
      );
    }
    if (frame.classList.contains(OFFLINE_CLASS)) frame.before(warning); // the connection may have come back meanwhile
  }

  /**
   * The address with which a frame shows a page of the current site for the logged-in user. Only one frame at a time
   * gets such an address. The others get their own address, as they share the session.
   */
  async getAutoLoginUrlForIframe(frame: CoreFrameElement, url: string): Promise<string> {
    const site = CoreSites.getCurrentSite();
    if (!site) return url;
    while (this.autoLogin) {
      await this.autoLogin;
      if (!this.unusedLogin) return url;
    }

    const wasInPage = frame.isConnected;
    const autoLogin = (this.autoLogin = new CorePromisedValue<void>());
    const release = (): void => {
      this.autoLogin = undefined;
      autoLogin.resolve();
    };
    try {
      const loginUrl = this.takeUnusedLogin(site, url) ?? (await site.getAutoLoginUrl(url, false));
      if (frame.isConnected || !wasInPage) {
        void waitForLoad(frame).then(release);
        return loginUrl;
      }
      // the frame has left the page and can't load the address, so another frame has to log the user in
      if (loginUrl !== url) this.unusedLogin = { site, url: loginUrl };
      release();
      return url;
    } catch (error) {
      release();
      throw error;
    }
  }

  getContentWindowAndDocument(frame: CoreFrameElement): { window: Window | null; document: Document | null } {
    return getContentWindowAndDocument(frame);
  }

  /** Makes windows that a page in a frame opens go through the app. */
  redefineWindowOpen(frame: CoreFrameElement, contentWindow: Window, contentDocument: Document): void {
    contentWindow.open = (url, name) => {
      void this.windowOpen(String(url), name ?? '', frame);
      return null;
    };
    contentDocument.body
      ?.querySelectorAll<CoreFrameElement>(FRAME_TAGS.join(','))
      .forEach((subframe) => this.treatFrame(subframe, true));
  }

  /** Makes links in a frame go through the app. */
  treatFrameLinks(frame: CoreFrameElement, contentDocument: Document): void {
    contentDocument.addEventListener(
      'click',
      (event) => {
        // no `instanceof`, as the element belongs to another window
        const anchor = event.defaultPrevented ? null : (event.target as Element | null)?.closest?.('a');
        if (!anchor || this.treatedAnchors.has(anchor)) return;
        this.treatedAnchors.add(anchor);
        // runs after the page's own listeners, which may have handled the click
        anchor.addEventListener('click', (click) => void this.linkClicked(anchor, frame, click));
      },
      { capture: true },
    );
  }

  /** Opens an address that a page in a frame wants to open in another window. */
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

  /** Opens a link of a page in a frame: in the frame, in the browser, or in another app. */
  async linkClicked(link: HTMLAnchorElement | CoreFrameLink, frame?: CoreFrameElement, event?: Event): Promise<void> {
    const { href, target } = link;
    const originalHref = 'originalHref' in link ? link.originalHref : link.getAttribute('href');
    const protocol = CoreUrl.parse(href)?.protocol;
    if (
      event?.defaultPrevented ||
      !href ||
      !originalHref ||
      originalHref === '#' ||
      !protocol ||
      protocol === 'javascript'
    )
      return;
    const staysInFrame = !target || target === '_self';

    if (!CoreUrlUtils.isLocalFileUrl(href)) {
      event?.preventDefault();
      if (frame && staysInFrame && !CoreUrlUtils.isLocalFileUrl(getFrameUrl(frame))) return setFrameUrl(frame, href);
      const site = CoreSites.getCurrentSite();
      await (site ? site.openInBrowserWithAutoLogin(href) : CoreUtils.openInBrowser(href));
    } else if (target && ['_parent', '_top', '_blank'].includes(target)) {
      event?.preventDefault();
      await this.windowOpen(href, target);
    } else if (CorePlatform.isIOS() && staysInFrame && frame) {
      event?.preventDefault();
      setFrameUrl(frame, href);
    }
  }

  /**
   * The web view of iOS doesn't let the app access the content of frames. So this adds a script to all frames, which
   * reports their windows and links.
   */
  injectiOSScripts(userScriptWindow: Window): void {
    (userScriptWindow as IOSWebView).WKUserScript?.addScript({
      id: 'CoreIframeUtilsLinksScript',
      file: CorePath.concatenatePaths(CoreFile.getWWWAbsolutePath(), LINKS_SCRIPT),
    });
    userScriptWindow.addEventListener('message', (event) => {
      // stored pages are handled on all devices, in another place
      if (!isStoredPageUrl(event.origin)) void this.handleIframeMessage(event);
    });
  }

  async handleIframeMessage({ data }: MessageEvent<FrameMessage | undefined>): Promise<void> {
    if (data?.environment !== 'kestroapp' || data.context !== 'iframe') return;
    if (data.action === 'window_open') await this.windowOpen(toAppUrl(data.url ?? ''), data.name ?? '');
    else if (data.action === 'link_clicked' && data.link)
      await this.linkClicked({ ...data.link, href: toAppUrl(data.link.href) });
  }

  /** In frames, the web view of iOS only accepts cookies of sites that have one already, so this creates one. */
  async fixIframeCookies(url: string): Promise<void> {
    if (!CorePlatform.isIOS() || !url || CoreUrlUtils.isLocalFileUrl(url)) return;
    const domain = CoreUrl.parse(url)?.domain;
    if (!domain) return;
    try {
      await (window as IOSWebView).WKWebViewCookies?.setCookie({
        name: 'KestroAppCookieForWKWebView',
        value: '1',
        domain,
      });
    } catch (error) {
      this.logger.error('Error setting cookie', error);
    }
  }

  /** Whether the user may have to change a setting of the device, so that frames can remember the login. */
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
    // the styles of the app don't apply inside a frame
    if (isSubframe) {
      Object.assign(button.style, {
        display: 'block',
        padding: '1em',
        fontWeight: '500',
        textAlign: 'center',
        textTransform: 'uppercase',
        cursor: 'pointer',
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

  /** Lets the unused address lead to another page. */
  private takeUnusedLogin(site: CoreSite, url: string): string | undefined {
    const { unusedLogin } = this;
    this.unusedLogin = undefined;
    if (unusedLogin?.site !== site) return undefined;
    const loginUrl = new URL(unusedLogin.url);
    loginUrl.searchParams.set('urltogo', url);
    return loginUrl.href;
  }
}

export const CoreIframeUtils = makeSingletonProxy(CoreIframeUtilsProvider);

/** Waits until a frame has loaded its page. The wait also ends when the frame leaves the page, or takes too long. */
function waitForLoad(frame: CoreFrameElement): Promise<void> {
  return new Promise((resolve) => {
    const end = (): void => {
      observer.disconnect();
      clearTimeout(timer);
      resolve();
    };
    let wasInPage = frame.isConnected;
    const observer = new MutationObserver(() => {
      if (wasInPage && !frame.isConnected) end();
      wasInPage = frame.isConnected;
    });
    observer.observe(document, { childList: true, subtree: true });
    const timer = setTimeout(end, AUTO_LOGIN_TIMEOUT);
    frame.addEventListener('load', end, { once: true });
  });
}

/** Nobody is told if the frame has gone to a page of another site meanwhile, which the app can't reach. */
function tellSize(frame: CoreFrameElement): void {
  const { window, document } = getContentWindowAndDocument(frame);
  if (document) window?.dispatchEvent(new Event('resize'));
}
