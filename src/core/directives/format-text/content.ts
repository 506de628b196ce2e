import { CoreExternalContentDirective } from '@/core/directives/external-content';
import { CoreLinkDirective } from '@/core/directives/link';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { protectFromFrame } from '@/core/services/iframe-utils/frames';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import type { CoreCancellablePromise } from '@/core/singletons/dom/cancellable-promise';
import { CoreIcons } from '@/core/singletons/icons';
import { CoreLogger } from '@/core/singletons/logger';
import { treatAppUrl } from './app-url';
import { markOwnColours } from './colours';
import { type ElementController, FrameElementController, MediaElementController } from './controllers';
import { createDirective } from './create-directive';
import { treatIframe } from './frames';
import { adaptImage } from './images';
import { treatMedia } from './media';
import type { FormatTextSettings } from './settings';

const FONT_ICONS = 'i.fa, i.fas, i.far, i.fab';
/** Elements whose files are handled before those of other elements. */
const SHOWS_FILE = 'a, img, audio, video, source, track';

/** Elements that open a page of the site when they are tapped. */
const HAS_APP_URL = '[data-app-url]:not([data-app-url=""])';

/** How long a text waits for the addresses of its pictures, in milliseconds. */
const ADDRESSES_TIMEOUT = 300;

/** The elements of a text, and what makes them work in the app. */
export class CoreFormatTextContent {
  private readonly logger = CoreLogger.getInstance('CoreFormatTextDirective');
  private readonly controllers: ElementController[] = [];
  private readonly externalContents: CoreExternalContentDirective[] = [];
  private readonly waits: CoreCancellablePromise[] = [];
  /** Each promise ends when an element has the address of its file. */
  private readonly addresses: Promise<void>[] = [];
  private isDestroyed = false;

  /** @param container Holds the text in a separate document, where nothing loads and no script runs. */
  constructor(
    readonly container: HTMLElement,
    private readonly settings: FormatTextSettings,
  ) {
    this.treatElements();
  }

  /**
   * Waits for the addresses of the images, but only for a short time. This way, images usually appear together with the
   * text.
   */
  async ready(): Promise<void> {
    if (this.addresses.length)
      await CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(Promise.all(this.addresses), ADDRESSES_TIMEOUT));
  }

  /** Waits until an element is in the page. The wait ends when another text is shown. */
  async waitToBeInDOM(element: HTMLElement): Promise<void> {
    const wait = CoreDom.waitToBeInDOM(element);
    if (this.isDestroyed) wait.cancel();
    else this.waits.push(wait);
    await wait;
  }

  setDisabled(isDisabled: boolean): void {
    this.controllers.forEach((controller) => (isDisabled ? controller.disable() : controller.enable()));
  }

  destroy(): void {
    this.isDestroyed = true;
    this.waits.forEach((wait) => wait.cancel());
    this.controllers.forEach((controller) => controller.destroy());
    this.externalContents.forEach((externalContent) => externalContent.ngOnDestroy());
  }

  private treatElements(): void {
    const { container, settings } = this;
    const find = <T extends Element = HTMLElement>(selector: string): T[] =>
      Array.from(container.querySelectorAll<T>(selector));
    const [images, links, icons, styled, controls] = [
      find<HTMLImageElement>('img'),
      find('a, area'),
      find(FONT_ICONS),
      find('[style]'),
      find('button, input, select, textarea'),
    ];

    find(HAS_APP_URL).forEach((element) => treatAppUrl(element, settings));
    links.forEach((link) => this.treatLink(link));
    images.forEach((image) => this.treatImage(image));
    find<HTMLVideoElement>('video').forEach((video) => this.treatMedia(video));
    find<HTMLAudioElement>('audio').forEach((audio) => this.treatMedia(audio));
    find<HTMLIFrameElement>('iframe').forEach((frame) => this.treatIframe(frame));
    find<SVGImageElement>('svg image').forEach((image) => this.addExternalContent(image));
    find('.button')
      .filter((button) => button.querySelector('a'))
      .forEach((button) => button.classList.add('core-button-with-inner-link'));
    icons.forEach((icon) => void CoreIcons.replaceCSSIcon(icon));
    styled.filter((element) => !element.matches(SHOWS_FILE)).forEach((element) => this.addExternalContent(element));
    controls.forEach((control) => control.addEventListener('click', (event) => event.stopPropagation()));
    markOwnColours(container);
    CoreDomUtils.handleBootstrapTooltips(container);
  }

  private treatLink(link: HTMLElement): void {
    if (link.matches(HAS_APP_URL)) return;
    const directive = createDirective(CoreLinkDirective, link);
    const { captureLinks, openLinksInApp } = this.settings;
    directive.capture = captureLinks;
    directive.inApp = openLinksInApp;
    directive.ngOnInit();
    // most links lead to pages, which can't be downloaded
    if (CoreUrlUtils.isDownloadableUrl(link.getAttribute('href') ?? '')) this.addExternalContent(link);
  }

  private treatImage(image: HTMLImageElement): void {
    image.classList.add('core-media-adapt-width');
    this.addExternalContent(image);
    if (this.settings.adaptImg && !image.classList.contains('icon')) adaptImage(image);
  }

  private treatMedia(media: HTMLMediaElement): void {
    treatMedia(media);
    this.addExternalContent(media);
    for (const source of media.querySelectorAll('source')) {
      source.setAttribute('target-src', source.getAttribute('src') ?? '');
      source.removeAttribute('src');
      this.addExternalContent(source);
    }
    media.querySelectorAll('track').forEach((track) => this.addExternalContent(track));
    this.controllers.push(new MediaElementController(media, !this.settings.disabled));
  }

  private treatIframe(frame: HTMLIFrameElement): void {
    protectFromFrame(frame, frame.src);
    const controller = new FrameElementController(frame, !this.settings.disabled);
    this.controllers.push(controller);
    controller.firstEnabled
      .then(() => treatIframe(frame, this.settings, () => this.waitToBeInDOM(frame)))
      .catch((error: unknown) => this.logger.error('Error treating format-text elements', error));
  }

  /** Lets an element use the downloaded copy of its file. */
  private addExternalContent(element: Element): void {
    const { siteId, component, componentId } = this.settings;
    if (!siteId) return;

    const directive = createDirective(CoreExternalContentDirective, element);
    const read = (name: string): string | undefined => element.getAttribute(name) || undefined;
    Object.assign(directive, {
      siteId,
      component,
      componentId,
      src: read('src'),
      href: read('href') ?? read('xlink:href'),
      targetSrc: read('target-src'),
      poster: read('poster'),
    });
    // the image gets another address, and must not load the original one before
    if (element instanceof HTMLImageElement) element.removeAttribute('src');
    directive.ngAfterViewInit();
    this.externalContents.push(directive);
    // the addresses of links and subtitles are not awaited, as they may need a download
    if (!element.matches('a, track')) this.addresses.push(directive.ready());
  }
}
