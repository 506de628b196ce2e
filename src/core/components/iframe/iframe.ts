import {
  Component, ElementRef, EventEmitter, inject, Input, type OnChanges, type OnDestroy, Output, type SimpleChanges, ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { NavigationStart } from '@angular/router';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { fileNameOf, isForeignPdf, protectFromFrame } from '@/core/services/iframe-utils/frames';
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
import type { ContentFrame } from '@/device/content-frame/content-frame';

const FULL_SIZE = '100%';
const FULL_SCREEN_CLASS = 'core-iframe-fullscreen';

/** Puts the buttons of the page's header below one another. */
const LANDSCAPE_TOOLBAR = `@media (orientation: landscape) {
  .toolbar-container { flex-direction: column-reverse !important; height: 100%; }
}`;

/** What a stored package finds in the window around it while a part of it shows. Each part gets a new one. */
export interface CoreIframePlay {
  start: unknown;
  /** Told the results of the package, also those that come once the frame has gone. Resolved when they are stored. */
  onResults(results: unknown): Promise<void>;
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
  /** After so many milliseconds a page is shown even if it has not said that it is ready. */
  static readonly loadingTimeout = 15000;

  @Input() src?: string | null;
  /** The id of the frame itself. */
  @Input() id?: string;
  /** Pixels, or any size that a style takes. */
  @Input() iframeWidth?: string | number;
  @Input() iframeHeight?: string | number;
  @Input({ transform: isOn }) allowFullscreen = false;
  /** Whether a stored page may listen to the user, who has to be asked before. */
  @Input({ transform: isOn }) allowMicrophone = false;
  /** Whether the page's header has a button for full screen. */
  @Input({ transform: isOn }) showFullscreenOnToolbar = false;
  /** Whether the frame takes the full screen while the device is in landscape. */
  @Input({ transform: isOn }) autoFullscreenOnRotate = false;
  /** Whether to log the user in on pages of the site. */
  @Input({ transform: isNotOff }) allowAutoLogin = true;
  /** For stored packages that send results. A new one shows the page again, even at the same address. */
  @Input() play?: CoreIframePlay;

  /** Told each time the frame has loaded a page. */
  @Output() readonly loaded = new EventEmitter<HTMLIFrameElement>();

  @ViewChild('frame', { static: true }) private frame!: ElementRef<HTMLIFrameElement>;

  loading = true;
  initialized = false;
  fullscreen = false;
  displayHelp = false;
  /** What the frame shows. */
  url?: string;
  /** What only a browser of its own shows. */
  browserUrl?: string;
  readonly fileNameOf = fileNameOf;
  width = FULL_SIZE;
  height = FULL_SIZE;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroying = new AbortController();
  private toolbarStyle?: HTMLStyleElement;
  /** Shows stored pages, which the app can't reach into. */
  private content?: ContentFrame;

  constructor() {
    window.addEventListener('message', ({ data }) => this.receiveMessage(data), { signal: this.destroying.signal });
  }

  async ngOnChanges({ src, play: newPlay }: SimpleChanges): Promise<void> {
    if (!src && !newPlay) return;
    const { src: requested, play } = this;
    const url = requested && await this.prepareUrl(requested).catch((error) => void CoreDomUtils.showErrorModal(error));
    if (requested !== this.src || play !== this.play || this.destroying.signal.aborted) return; // there is a newer one

    const frame = this.frame.nativeElement;
    this.url = url ? CoreFile.convertFileSrc(url) : undefined;
    this.browserUrl = requested && isForeignPdf(requested) ? requested : undefined;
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
   * @param enable Default: the opposite of now.
   * @param notifyIframe Whether the page in the frame is told.
   */
  toggleFullscreen(enable = !this.fullscreen, notifyIframe = true): void {
    this.fullscreen = enable;
    if (enable) SystemBars.hideStatusBar();
    else SystemBars.showStatusBar();
    if (this.toolbarStyle) this.toolbarStyle.textContent = enable ? LANDSCAPE_TOOLBAR : '';
    document.body.classList.toggle(FULL_SCREEN_CLASS, enable);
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

  /** The address that shows what is meant in a frame, with the user logged in. */
  private async prepareUrl(src: string): Promise<string | undefined> {
    if (['javascript', 'vbscript'].includes(CoreUrlUtils.getUrlScheme(src) ?? '')) return undefined; // it would run as a part of the app
    if (CoreUrlUtils.isLocalFileUrl(src)) return src;

    const site = CoreSites.getCurrentSite();
    let url = CoreUrlUtils.getYoutubeEmbedUrl(src) ?? src;
    this.displayHelp = CoreIframeUtils.shouldDisplayHelpForUrl(url);
    if (this.allowAutoLogin && site) url = await site.getAutoLoginUrl(url, false);
    if (site?.isVersionGreaterEqualThan('3.7') && CoreUrl.isVimeoVideoUrl(url)) url = CoreUrl.getVimeoPlayerUrl(url, site) ?? url;
    await CoreIframeUtils.fixIframeCookies(url);
    return url;
  }

  private async showStoredPage(frame: HTMLIFrameElement, url: string): Promise<void> {
    const { play } = this;
    try {
      const { createContentFrame } = await import('@/core/services/iframe-utils/content-frames');
      if (this.destroying.signal.aborted || this.url !== url || this.play !== play) return; // there is a newer one
      if (this.content?.has(url)) return this.content.show(url, play?.start);
      this.content?.dispose();
      const content = this.content = createContentFrame(frame, url, {
        allowMicrophone: this.allowMicrophone,
        onLoad: () => Zone.run(() => this.loaded.emit(frame)),
        onCommit: play && ((results) => Zone.run(() => play.onResults(results))),
      });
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
      if (isStoredFileUrl(this.url ?? '')) return; // only what holds the page has come
      this.loading = false;
      this.loaded.emit(frame);
    });
    frame.addEventListener('error', () => {
      this.loading = false;
      void CoreDomUtils.showErrorModal('core.errorloadingcontent', true);
    });
    if (this.loading) Zone.runOutsideAngular(() => { // else the app would count as busy all the time
      const timer = setTimeout(() => Zone.run(() => this.loading = false), CoreIframeComponent.loadingTimeout);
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

    const toolbar = page?.querySelector('ion-header ion-toolbar')?.shadowRoot;
    if (toolbar) toolbar.append(this.toolbarStyle = document.createElement('style'));

    if (!this.autoFullscreenOnRotate) return;
    const follow = (isLandscape: boolean): void => {
      if (isLandscape !== this.fullscreen) this.toggleFullscreen(isLandscape);
    };
    follow(CoreScreen.isLandscape);
    const rotations = CoreEvents.on(CoreEvents.ORIENTATION_CHANGE, ({ orientation }) => {
      if (!page || CoreDom.closest(this.element, '.ion-page-hidden')) return; // the user is somewhere else
      follow(orientation === CoreScreenOrientation.LANDSCAPE);
    });
    signal.addEventListener('abort', () => rotations.off());
  }

  /** The page in the frame may have a button of its own for full screen. */
  private receiveMessage(message: unknown): void {
    if (message === 'enterFullScreen' && this.showFullscreenOnToolbar && !this.fullscreen) this.toggleFullscreen(true, false);
    else if (message === 'exitFullScreen' && this.fullscreen) this.toggleFullscreen(false, false);
  }
}
