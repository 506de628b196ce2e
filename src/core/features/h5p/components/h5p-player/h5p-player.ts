/*
 * Shows a content inside a text, starts it on request and follows the download status of its
 * package. `checkCanDownload` takes the parameters out of `src`, works out the status and then
 * listens for events of the file, so that the status stays current. `play` and `download` use what
 * it has left in `urlParams` and `state`, and so depend on it having run. Downloads are put in the
 * queue of the file pool, and their progress comes back through the observed event.
 */
import {
  Component,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNetwork } from '@/core/services/network';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreH5P } from '../../services/h5p';
import type { CoreH5PDisplayOptions } from '../../types';

/** A content within a text: it plays when somebody wants it, and can be kept on the device. */
@Component({
  selector: 'core-h5p-player',
  templateUrl: './h5p-player.html',
  styleUrl: './h5p-player.scss',
  standalone: false,
})
export class CoreH5PPlayerComponent implements OnInit, OnChanges, OnDestroy {
  /** Where the site plays the content. Its parameters name the package. */
  @Input() src?: string;
  /** Whose text it is, for the downloaded file. */
  @Input() component?: string;
  @Input() componentId?: string | number;

  /**
   * Nothing sets this back to false. Once it is true, another `src` is no longer checked.
   */
  showPackage = false;
  readonly canDownload$ = new BehaviorSubject(false);
  /**
   * Starts as true, since the status is unknown until the first check has ended.
   */
  readonly calculating$ = new BehaviorSubject(true);
  urlParams: Record<string, string> = {};
  /** A download status of `CoreConstants`. */
  state?: string;
  displayOptions?: CoreH5PDisplayOptions;

  readonly elementRef = inject<ElementRef<HTMLElement>>(ElementRef);
  protected readonly site = CoreSites.getRequiredCurrentSite();
  protected readonly siteId = this.site.getId();
  protected readonly siteCanDownload = this.site.canDownloadFiles() && !CoreH5P.isOfflineDisabledInSite(this.site);
  private readonly logger = CoreLogger.getInstance('CoreH5PPlayerComponent');
  private observer?: CoreEventObserver;
  private isDestroyed = false;

  ngOnInit(): void {
    void this.checkCanDownload();
  }

  ngOnChanges({ src }: SimpleChanges): void {
    // The first value is left to `ngOnInit`, which Angular calls after the first `ngOnChanges`.
    // Otherwise the check would run twice at the start.
    if (src && !src.firstChange && !this.showPackage) void this.checkCanDownload();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observer?.off();
  }

  play(event: Event): void {
    event.preventDefault();
    // the text around may be a link
    event.stopPropagation();
    this.displayOptions = CoreH5P.h5pPlayer.getDisplayOptionsFromUrlParams(this.urlParams);
    this.showPackage = true;

    // With any other status, such as one not yet known, nothing is queued.
    const isMissing = this.state === CoreConstants.NOT_DOWNLOADED || this.state === CoreConstants.OUTDATED;
    if (!this.canDownload$.value || !isMissing) return;
    // Not awaited: the content is played at once, and a failed download is only logged.
    this.attemptDownloadInBg().catch((error: unknown) =>
      this.logger.error('Error downloading H5P in background', error),
    );
  }

  async download(): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }
    try {
      const size = await CorePluginFileDelegate.getFileSize({ fileurl: this.urlParams['url'] }, this.siteId);
      // Declining rejects, which skips the queue and ends in the `catch` below.
      await CoreDomUtils.confirmDownloadSize({ size, total: true });
      await CoreFilepool.addToQueueByUrl(this.siteId, this.urlParams['url'], this.component, this.componentId);
    } catch (error) {
      // The user's own decision is no failure, so no message follows.
      if (CoreDomUtils.isCanceledError(error)) return;
      void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
      void this.calculateState();
    }
  }

  /** Small contents are kept for the next time. */
  protected async attemptDownloadInBg(): Promise<void> {
    const {
      src,
      urlParams: { url },
      siteCanDownload,
      siteId,
      component,
      componentId,
    } = this;
    // `url` is missing when the parameters of `src` don't name a package.
    if (!src || !url || !siteCanDownload || !CoreH5P.canGetTrustedH5PFileInSite() || !CoreNetwork.isOnline()) return;
    const size = await CorePluginFileDelegate.getFileSize({ fileurl: url }, siteId);
    // Nobody is asked here, unlike in `download`. A size that `shouldDownload` turns down is
    // passed over without a message.
    if (CoreFilepool.shouldDownload(size)) await CoreFilepool.addToQueueByUrl(siteId, url, component, componentId);
  }

  protected async checkCanDownload(): Promise<void> {
    // The observer belongs to the former address. Left on, it would go on reacting to that file.
    this.observer?.off();
    const { src, site, siteId } = this;
    this.urlParams = src ? CoreUrlUtils.extractUrlParams(src) : {};
    if (!src || !this.siteCanDownload || !CoreH5P.canGetTrustedH5PFileInSite() || !site.containsUrl(src)) {
      this.calculating$.next(false);
      this.canDownload$.next(false);
      return;
    }
    await this.calculateState();
    // without the event's name, the state is only not updated by itself
    const eventName = await CoreFilepool.getFileEventNameByUrl(siteId, this.urlParams['url']).catch(() => undefined);
    // The component may have been destroyed, or have got another `src`, while this was waiting. An
    // observer added after `ngOnDestroy` would never be removed.
    if (eventName && !this.isDestroyed && src === this.src)
      this.observer = CoreEvents.on(eventName, () => void this.calculateState());
  }

  protected async calculateState(): Promise<void> {
    this.calculating$.next(true);
    try {
      this.state = await CoreFilepool.getFileStateByUrl(this.siteId, this.urlParams['url']);
      this.canDownload$.next(true);
    } catch {
      // `state` keeps its former value here, so `canDownload$` has to be looked at first, as
      // `play` does.
      this.canDownload$.next(false);
    } finally {
      this.calculating$.next(false);
    }
  }
}
