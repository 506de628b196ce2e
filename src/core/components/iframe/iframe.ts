import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { NavigationStart } from '@angular/router';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { BackButtonEvent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreIframeUtils } from '@/core/services/iframe-utils';
import {
  fileNameOf,
  isForeignPdf,
  isWithinFrame,
  keepOthersSessionAway,
  protectFromFrame,
} from '@/core/services/iframe-utils/frames';
import { isStoredFileUrl } from '@/core/services/iframe-utils/stored-pages';
import { CoreScreen, CoreScreenOrientation } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Router, SystemBars, Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreUrl } from '@/core/singletons/url';
import type { ContentFrame, ContentFrameOptions } from '@/device/content-frame/content-frame';

const FULL_SIZE = '100%';
const FULL_SCREEN_CLASS = 'core-iframe-fullscreen';

/** The device's back button leaves the full screen before the page, but closes dialogs in front of it first. */
const BACK_BUTTON_PRIORITY = 60;

/** Puts the buttons in the page's header one below the other. */
const LANDSCAPE_TOOLBAR = `@media (orientation: landscape) {
  .toolbar-container { flex-direction: column-reverse !important; height: 100%; }
}`;

/** What a stored package needs while a part of it is shown. Each part gets a new object. */
export interface CoreIframePlay {
  start?: unknown;
  /** Receives what is done in the package, even after the frame was removed. See `ContentFrameOptions`. */
  onResults: NonNullable<ContentFrameOptions['onCommit']>;
}

/** Shows a page of the site, another page, a video, or a file of the device in a frame. */
@Component({
  selector: 'core-iframe',
  templateUrl: './iframe.html',
  styleUrl: './iframe.scss',
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class CoreIframeComponent implements OnChanges, OnDestroy {
  /** Time after which a page is shown even if it has not finished loading, in milliseconds. */
  static readonly loadingTimeout = 15000;

  @Input() src?: string | null;
  /** Id for the frame element itself. */
  @Input() id?: string;
  /** A number of pixels, or any size that CSS knows. */
  @Input() iframeWidth?: string | number;
  @Input() iframeHeight?: string | number;
  @Input({ transform: isOn }) allowFullscreen = false;
  /** Whether a stored page may use the microphone. The user has to be asked first. */
  @Input({ transform: isOn }) allowMicrophone = false;
  /** Whether the page's header has a button for full screen. */
  @Input({ transform: isOn }) showFullscreenOnToolbar = false;
  /** Whether the frame changes to full screen when the device is turned to landscape. */
  @Input({ transform: isOn }) autoFullscreenOnRotate = false;
  /** Whether the user is logged in automatically on pages of the site. */
  @Input({ transform: isNotOff }) allowAutoLogin = true;
  /** For stored packages that send results. Each new object loads the page again, even if the address is the same. */
  @Input() play?: CoreIframePlay;

  /** Emits each time the frame has loaded a page. */
  @Output() readonly loaded = new EventEmitter<HTMLIFrameElement>();

  @ViewChild('frame', { static: true }) private frame!: ElementRef<HTMLIFrameElement>;

  loading = true;
  initialized = false;
  fullscreen = false;
  displayHelp = false;
  /** The address that the frame shows. */
  url?: string;
  /** An address that frames can't show, so the user can open it in the browser. */
  browserUrl?: string;
  readonly fileNameOf = fileNameOf;
  readonly isForeignPdf = isForeignPdf;
  width = FULL_SIZE;
  height = FULL_SIZE;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroying = new AbortController();
  private toolbarStyle?: HTMLStyleElement;
  /**
   * The frame for stored pages. For safety, these pages are kept apart from the app, which can't access them directly.
   */
  private content?: ContentFrame;

  constructor() {
    const { signal } = this.destroying;
    window.addEventListener('message', (event) => this.receiveMessage(event), { signal });
    // Any tap in the app may be the one that leaves this page. Then the site may be asked first, the page still slides
    // out for a while, and its frame only goes after that. The app may end before.
    const keep = (): void => {
      if (!this.isOnHiddenPage()) this.content?.keep();
    };
    // A finger comes down some time before its click. Clicks are for keyboards, "popstate" is for the system's way back.
    const beginnings = ['pointerdown', 'click', 'popstate'];
    for (const type of beginnings) window.addEventListener(type, keep, { capture: true, signal });
    const navigations = Router.events.subscribe((event) => {
      if (event instanceof NavigationStart) keep();
    });
    signal.addEventListener('abort', () => navigations.unsubscribe());
  }

  async ngOnChanges({ src, play: newPlay }: SimpleChanges): Promise<void> {
    if (!src && !newPlay) return;
    const { src: requested, play } = this;
    const url =
      requested && (await this.prepareUrl(requested).catch((error) => void CoreDomUtils.showErrorModal(error)));
    // the address has changed meanwhile
    if (requested !== this.src || play !== this.play || this.destroying.signal.aborted) return;

    const frame = this.frame.nativeElement;
    this.url = url ? CoreFile.convertFileSrc(url) : undefined;
    const canShow = !requested || (!isForeignPdf(requested) && keepOthersSessionAway(frame, this.url ?? ''));
    this.browserUrl = canShow ? undefined : requested;
    if (this.url && !this.initialized) this.initialize(frame);
    if (this.url && isStoredFileUrl(this.url)) return this.showStoredPage(frame, this.url);
    this.content?.dispose();
    this.content = undefined;
    protectFromFrame(frame, requested ?? '');
    if (this.url && !this.browserUrl) frame.src = this.url;
    else frame.removeAttribute('src');
  }

  ngOnDestroy(): void {
    this.destroying.abort();
    this.content?.dispose();
    if (this.fullscreen) this.toggleFullscreen(false, false);
    this.toolbarStyle?.remove();
  }

  /**
   * Enters or leaves full screen.
   *
   * @param enable The opposite of the current state by default.
   * @param notifyIframe Whether to tell the page in the frame.
   */
  toggleFullscreen(enable = !this.fullscreen, notifyIframe = true): void {
    this.fullscreen = enable;
    if (enable) SystemBars.hideStatusBar();
    else SystemBars.showStatusBar();
    if (this.toolbarStyle) this.toolbarStyle.textContent = enable ? LANDSCAPE_TOOLBAR : '';
    document.body.classList.toggle(FULL_SCREEN_CLASS, enable);
    CoreEvents.trigger(CoreEvents.FULL_SCREEN_CHANGED, { enabled: enable });
    const message = enable ? 'enterFullScreen' : 'exitFullScreen';
    if (notifyIframe && this.content) this.content.post(message);
    else if (notifyIframe) this.frame.nativeElement.contentWindow?.postMessage(message, '*');
  }

  openIframeHelpModal(): void {
    CoreIframeUtils.openIframeHelpModal();
  }

  openInBrowser(url: string): void {
    void CoreUtils.openInBrowser(url);
  }

  /** The address to load in the frame. It may be one that logs the user in, or the player of a video site. */
  private async prepareUrl(src: string): Promise<string | undefined> {
    // such an address would run a script with all rights of the app
    if (['javascript', 'vbscript'].includes(CoreUrlUtils.getUrlScheme(src) ?? '')) return undefined;
    if (CoreUrlUtils.isLocalFileUrl(src)) return src;

    const site = CoreSites.getCurrentSite();
    let url = CoreUrlUtils.getYoutubeEmbedUrl(src) ?? src;
    this.displayHelp = CoreIframeUtils.shouldDisplayHelpForUrl(url);
    if (this.allowAutoLogin && site) url = await site.getAutoLoginUrl(url, false);
    if (site?.isVersionGreaterEqualThan('3.7') && CoreUrl.isVimeoVideoUrl(url))
      url = CoreUrl.getVimeoPlayerUrl(url, site) ?? url;
    await CoreIframeUtils.fixIframeCookies(url);
    return url;
  }

  private async showStoredPage(frame: HTMLIFrameElement, url: string): Promise<void> {
    const { play } = this;
    try {
      const { createContentFrame } = await import('@/core/services/iframe-utils/content-frames');
      // the address has changed meanwhile
      if (this.destroying.signal.aborted || this.url !== url || this.play !== play) return;
      if (this.content?.has(url)) return this.content.show(url, play?.start);
      this.content?.dispose();
      const content = (this.content = createContentFrame(frame, url, {
        allowMicrophone: this.allowMicrophone,
        onLoad: () => Zone.run(() => this.loaded.emit(frame)),
        onCommit: play && ((...params) => Zone.run(() => play.onResults(...params))),
      }));
      content.show(url, play?.start);
      await content.ready;
    } catch (error) {
      if (this.destroying.signal.aborted || this.url !== url) return;
      CoreLogger.getInstance('CoreIframeComponent').error('Error showing a stored page', error);
      void CoreDomUtils.showErrorModal('core.errorloadingcontent', true);
    }
  }

  private initialize(frame: HTMLIFrameElement): void {
    this.initialized = true;
    this.width = CoreDomUtils.formatPixelsSize(this.iframeWidth ?? '') || FULL_SIZE;
    this.height = CoreDomUtils.formatPixelsSize(this.iframeHeight ?? '') || FULL_SIZE;
    frame.allowFullscreen = this.allowFullscreen;
    if (this.showFullscreenOnToolbar || this.autoFullscreenOnRotate) this.prepareFullscreen();

    this.loading = !CoreUrlUtils.isLocalFileUrl(this.src ?? '');
    CoreIframeUtils.treatFrame(frame, false);
    frame.addEventListener('load', () => {
      // for stored pages, this event only means that the empty frame around the page has loaded
      if (isStoredFileUrl(this.url ?? '')) return;
      this.loading = false;
      this.loaded.emit(frame);
    });
    frame.addEventListener('error', () => {
      this.loading = false;
      void CoreDomUtils.showErrorModal('core.errorloadingcontent', true);
    });
    // outside of the zone, as the app would count as busy until the timer ends
    if (this.loading)
      Zone.runOutsideAngular(() => {
        const timer = setTimeout(() => Zone.run(() => (this.loading = false)), CoreIframeComponent.loadingTimeout);
        this.destroying.signal.addEventListener('abort', () => clearTimeout(timer));
      });
  }

  private prepareFullscreen(): void {
    const { signal } = this.destroying;
    const page = CoreDom.closest(this.element, '.ion-page');
    const navigations = Router.events.subscribe((event) => {
      if (event instanceof NavigationStart && this.fullscreen) this.toggleFullscreen(false);
    });
    signal.addEventListener('abort', () => navigations.unsubscribe());
    const leave = (): void => this.toggleFullscreen(false);
    const onBackButton = (event: Event): void => {
      if (this.fullscreen) (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, leave);
    };
    document.addEventListener('ionBackButton', onBackButton, { signal });
    // where the browser has hidden its bars for the app, its way back only shows them again, and tells nobody else
    const onBarsShown = ({ target }: Event): void => {
      if (this.fullscreen && target === document.documentElement && !document.fullscreenElement) leave();
    };
    document.addEventListener('fullscreenchange', onBarsShown, { signal });

    const toolbar = page?.querySelector('ion-header ion-toolbar')?.shadowRoot;
    if (toolbar) toolbar.append((this.toolbarStyle = document.createElement('style')));

    if (!this.autoFullscreenOnRotate) return;
    const follow = (isLandscape: boolean): void => {
      if (isLandscape !== this.fullscreen) this.toggleFullscreen(isLandscape);
    };
    follow(CoreScreen.isLandscape);
    const rotations = CoreEvents.on(CoreEvents.ORIENTATION_CHANGE, ({ orientation }) => {
      if (!page || this.isOnHiddenPage()) return;
      follow(orientation === CoreScreenOrientation.LANDSCAPE);
    });
    signal.addEventListener('abort', () => rotations.off());
  }

  /** Whether the user is on another page. */
  private isOnHiddenPage(): boolean {
    return !!CoreDom.closest(this.element, '.ion-page-hidden');
  }

  /** Follows a message of the page in the frame, which may have its own button for full screen. */
  private receiveMessage({ data: message, source }: MessageEvent<unknown>): void {
    if (!isWithinFrame(this.frame.nativeElement, source)) return;
    if (message === 'enterFullScreen' && this.showFullscreenOnToolbar && !this.fullscreen)
      this.toggleFullscreen(true, false);
    else if (message === 'exitFullScreen' && this.fullscreen) this.toggleFullscreen(false, false);
  }
}
