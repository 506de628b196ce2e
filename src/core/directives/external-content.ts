import {
  type AfterViewInit,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
} from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreLogger } from '@/core/singletons/logger';
import { localUrls } from '@/device';
import { FileWatcher } from './external-content/file-watcher';
import { replaceAddressesInStyle } from './external-content/inline-styles';
import { hasStarted, SourceCopy } from './external-content/source-copy';
import { placeSubtitles } from './external-content/subtitles';

type AddressAttribute = 'src' | 'href' | 'poster';

const LINKS = ['A', 'IMAGE'];
const MEDIA = ['AUDIO', 'VIDEO', 'SOURCE', 'TRACK'];
/** Added to an address to tell the site that the page is shown inside another one. */
const EMBEDDED_ANCHOR = '#zuvuzivoruro-embedded';

/**
 * Lets an element use the downloaded copy of a file of the site. When the file is downloaded later, the element changes
 * to the copy.
 */
@Directive({ selector: '[core-external-content]', standalone: false })
export class CoreExternalContentDirective implements AfterViewInit, OnChanges, OnDestroy {
  @Input() siteId?: string;
  /** The component to which downloaded files belong. */
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input() src?: string | null;
  @Input() href?: string | null;
  // eslint-disable-next-line @angular-eslint/no-input-rename -- an attribute that browsers do not load
  @Input({ alias: 'target-src' }) targetSrc?: string | null;
  @Input() poster?: string | null;

  /** Emits when an image was loaded, or has failed to load. */
  @Output() readonly onLoad = new EventEmitter<void>();

  loaded = false;
  /** Whether elements of this kind don't show files. */
  invalid = false;

  protected initialized = false;
  protected readonly logger = CoreLogger.getInstance('CoreExternalContentDirective');
  private readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private readonly tag = this.element.tagName.toUpperCase();
  private readonly sourceCopy = this.element instanceof HTMLSourceElement ? new SourceCopy(this.element) : undefined;
  private readonly firstHandled = new CorePromisedValue<void>();
  private readonly watchers = new Map<AddressAttribute, FileWatcher>();
  /** Number of the latest run. The results of earlier runs are ignored. */
  private lastHandling = 0;

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
  }

  ngAfterViewInit(): void {
    this.initialized = true;
    if (this.element instanceof HTMLVideoElement) placeSubtitles(this.element);
    void this.handle();
  }

  ngOnChanges(): void {
    if (this.initialized) void this.handle();
  }

  ngOnDestroy(): void {
    this.lastHandling++;
    this.watchers.forEach((watcher) => watcher.stop());
  }

  /** Ends when the element has its address. */
  ready(): Promise<void> {
    return this.firstHandled;
  }

  private async handle(): Promise<void> {
    this.lastHandling++;
    void this.handleStyle();

    const attribute = LINKS.includes(this.tag) ? 'href' : [...MEDIA, 'IMG'].includes(this.tag) ? 'src' : undefined;
    if (attribute) {
      if (this.tag === 'VIDEO' && this.poster) void this.handleAddress('poster', this.poster);
      const src = MEDIA.includes(this.tag) ? this.targetSrc || this.src : this.src;
      await this.handleAddress(attribute, (attribute === 'href' ? this.href : src) ?? '');
    } else {
      this.invalid = true;
    }
    this.firstHandled.resolve();
  }

  /** Gives the element the address to use. Never fails: if no better address can be found, the original one is used. */
  private async handleAddress(attribute: AddressAttribute, url: string): Promise<void> {
    const handling = this.lastHandling;
    const site = url.startsWith('data:') ? undefined : await this.findSite();
    if (handling !== this.lastHandling) return;
    if (!site || !this.isDownloadable(url, site)) {
      this.logger.debug(`Ignoring non-downloadable URL: ${url}`);
      this.watchers.get(attribute)?.stop();
      return this.show(attribute, url);
    }
    if (!site.canDownloadFiles() && site.isSitePluginFileUrl(url)) {
      this.element.remove();
      return this.setLoaded();
    }

    this.watch(attribute, url, site);
    try {
      const address = await whenLoadable(await this.getAddress(attribute, url, site));
      if (handling === this.lastHandling) await this.showFile(attribute, url, address, site);
    } catch (error) {
      this.logger.error(`Error getting the file of ${CoreUrlUtils.unfixPluginfileURL(url)}`, error);
      if (handling === this.lastHandling) await this.show(attribute, url);
    }
  }

  private findSite(): Promise<CoreSite | undefined> {
    return CoreUtils.ignoreErrors(CoreSites.getSite(this.siteId));
  }

  private isDownloadable(url: string, site: CoreSite): boolean {
    if (!CoreUrlUtils.isHttpURL(url) || CoreUrlUtils.isLocalFileUrl(url)) return false;
    return (
      this.tag !== 'A' ||
      site.isSitePluginFileUrl(url) ||
      site.isSiteThemeImageUrl(url) ||
      CoreUrlUtils.isGravatarUrl(url)
    );
  }

  /** The address of the downloaded copy, or the online address if there is none. */
  private async getAddress(attribute: AddressAttribute, url: string, site: CoreSite): Promise<string> {
    const { tag, component, componentId } = this;
    const siteId = site.getId();
    if (tag === 'IMG') return CoreFilepool.getSrcByUrl(siteId, url, component, componentId, 0, true, true);
    // Browsers don't load subtitles from another server, so they have to be downloaded. Those that don't come from the
    // site could fill the device, so their size is checked, and they are shown once they have come.
    const file =
      tag === 'TRACK' && site.isSitePluginFileUrl(url)
        ? await CoreFilepool.downloadUrl(siteId, url, false, component, componentId)
        : await CoreFilepool.getUrlByUrl(
            siteId,
            url,
            component,
            componentId,
            0,
            true,
            attribute === 'poster' || tag === 'TRACK',
          );
    return CoreFile.convertFileSrc(file);
  }

  private async showFile(attribute: AddressAttribute, url: string, address: string, site: CoreSite): Promise<void> {
    if (!CoreUrlUtils.isLocalFileUrl(address) && !address.includes('#') && this.tag !== 'A') address += EMBEDDED_ANCHOR;
    const withoutSecrets = (text: string): string => CoreUrlUtils.unfixPluginfileURL(text, site.getURL());
    // A link loads nothing by itself. Browsers show its address, and people copy it and send it to others.
    if (this.tag === 'A') address = withoutSecrets(address);
    this.logger.debug(`Using URL ${withoutSecrets(address)} for ${withoutSecrets(url)}`);
    if (!this.sourceCopy) this.element.setAttribute(`data-original-${attribute}`, url);
    await this.show(attribute, address);
  }

  private async show(attribute: AddressAttribute, address: string): Promise<void> {
    const { element } = this;
    if (this.sourceCopy) return this.sourceCopy.show(address);

    const isNew = element.getAttribute(attribute) !== address;
    if (element instanceof HTMLImageElement) this.waitForLoad(element, isNew, address);
    if (!isNew) return;
    // without this, the video would go on showing the poster before
    if (attribute === 'poster') {
      element.setAttribute(attribute, '');
      await CoreUtils.nextTick();
    }
    if (address) element.setAttribute(attribute, address);
    else element.removeAttribute(attribute);
  }

  private waitForLoad(image: HTMLImageElement, isNew: boolean, address: string): void {
    if (!address || address.startsWith('data:') || (!isNew && image.complete)) return this.setLoaded();

    this.loaded = false;
    const waiting = new AbortController();
    for (const eventName of ['load', 'error']) {
      image.addEventListener(
        eventName,
        () => {
          waiting.abort();
          this.setLoaded();
        },
        { signal: waiting.signal },
      );
    }
  }

  private setLoaded(): void {
    this.loaded = true;
    this.onLoad.emit();
  }

  private watch(attribute: AddressAttribute, url: string, site: CoreSite): void {
    const former = this.watchers.get(attribute);
    if (former?.file.url === url) return;
    former?.stop();

    const { component, componentId, element, tag } = this;
    const watcher = new FileWatcher(
      { siteId: site.getId(), url, component, componentId },
      {
        changed: () => {
          // changing the address of a video that is playing would start it again from the beginning
          if (!(element instanceof HTMLMediaElement && hasStarted(element))) void this.handle();
        },
        deleted: () => void this.showOnline(attribute, url, site),
      },
    );
    this.watchers.set(attribute, watcher);
    if (attribute === 'poster') return;
    if (tag === 'A') watcher.downloadOn(element, 'click');
    const player = ['AUDIO', 'VIDEO', 'SOURCE'].includes(tag) && element.closest('audio, video');
    if (player) watcher.downloadOn(player, 'play');
  }

  /**
   * Shows the file online after its copy was deleted. `CoreFilepool` must not be asked for the address, as it would
   * download the file again, while the user has just freed the space.
   */
  private async showOnline(attribute: AddressAttribute, url: string, site: CoreSite): Promise<void> {
    const handling = this.lastHandling;
    const address = await site.checkAndFixPluginfileURL(url);
    if (handling === this.lastHandling) await this.showFile(attribute, url, address, site);
  }

  private async handleStyle(): Promise<void> {
    if (!this.element.getAttribute('style')) return;
    const site = await this.findSite();
    if (!site) return;
    const withoutSecrets = (url: string): string => CoreUrlUtils.unfixPluginfileURL(url, site.getURL());
    try {
      await replaceAddressesInStyle(this.element, async (url) => {
        const address = await CoreFilepool.getSrcByUrl(
          site.getId(),
          url,
          this.component,
          this.componentId,
          0,
          true,
          true,
        );
        this.logger.debug(`Using URL ${withoutSecrets(address)} for ${withoutSecrets(url)} in inline styles`);
        return whenLoadable(address);
      });
    } catch (error) {
      this.logger.error('Error treating inline styles.', this.element, error);
    }
  }
}

/**
 * Waits until an address can be loaded. During the very first visit, the device serves its files only after a while, and
 * a picture that has just been downloaded would be shown as a broken one.
 */
async function whenLoadable(address: string): Promise<string> {
  // if the device can't serve files at all, the start has reported it
  if (CoreUrlUtils.isLocalFileUrl(address)) await CoreUtils.ignoreErrors(localUrls.ready());
  return address;
}
