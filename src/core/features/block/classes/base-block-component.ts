import {
  Directive,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from '@angular/core';
import { CoreLoadsManager, type CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreNavigationParams, CoreSiteNavigationOptions } from '@/core/services/navigator';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreBlockRecord } from '../types';
import { readConfigs } from './read-configs';
import { showBlockLoadError } from './show-load-error';

/** Base of the components that show a block. They show stored data first, and then those of the site. */
@Directive()
export abstract class CoreBlockBaseComponent implements OnInit, OnChanges, OnDestroy {
  /** The title: the key of a text, or a text of the site. */
  @Input() title = '';
  @Input() block?: CoreBlockRecord;
  /** "course" on pages of a course, "user" on the user's own pages. */
  @Input() contextLevel = '';
  /** Id of that course or user. */
  @Input() instanceId?: number;
  @Input() link?: string | null;
  @Input() linkParams?: CoreNavigationParams | null;
  @Input() navOptions?: CoreSiteNavigationOptions | null;

  loaded = false;
  /**
   * Whether the last load has failed. The block then shows old data, and an empty list doesn't mean that there is
   * nothing.
   */
  failed = false;
  /** The message for errors that don't have one. */
  fetchContentDefaultError = '';

  protected isDestroyed = false;
  protected readonly logger: CoreLogger;
  private readonly firstLoad = new CorePromisedValue<void>();
  /** The loads of the page that the block is on. */
  private readonly pageLoads = inject(CoreLoadsManager, { optional: true });
  private readonly ownLoads = new CoreLoadsManager();
  private readonly updates = this.ownLoads.onRefreshPage.subscribe(() => void this.updateContent());
  private firstLoadWatcher?: CoreLoadWatcher = (this.pageLoads ?? this.ownLoads).startComponentLoad(this);

  constructor(loggerName = 'AddonBlockComponent') {
    this.logger = CoreLogger.getInstance(loggerName);
  }

  async ngOnInit(): Promise<void> {
    await this.loadContent();
  }

  ngOnChanges({ block }: SimpleChanges): void {
    if (block && this.block) readConfigs(this.block);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.updates.unsubscribe();
  }

  /** Ends after the first load. */
  ready(): Promise<void> {
    return this.firstLoad;
  }

  /** Reads the data from the site again. */
  async refreshContent(showLoading = false): Promise<void> {
    if (showLoading) this.loaded = false;
    try {
      await this.invalidateContent();
    } catch (error) {
      this.logger.error('Error invalidating the content', error); // the stored data are shown then
    }
    await this.loadContent();
  }

  /** Loads the data again, unless they are being loaded. */
  async reloadContent(refresher?: CoreRefresher): Promise<void> {
    if (!this.loaded) return;
    this.loaded = false;
    await this.loadContent();
    refresher?.complete();
  }

  /** Makes the stored data of the block old, so that the site is asked again. */
  async invalidateContent(): Promise<void> {
    // for subclasses
  }

  /** A setting of the block as text. */
  protected getConfig(name: string): string | undefined {
    const value = this.block?.configsRecord?.[name]?.value;
    return value === undefined || value === null ? undefined : String(value);
  }

  protected isConfigOn(name: string): boolean {
    return this.getConfig(name) === '1';
  }

  /** @param _watcher All requests must go through it, so that stored data can be shown first. */
  protected async fetchContent(_watcher: CoreLoadWatcher): Promise<void> {}

  protected async loadContent(): Promise<void> {
    try {
      await this.fetchContent(this.startLoad());
      this.failed = false;
    } catch (error) {
      this.failed = true;
      this.logger.error('Error loading the content', error);
      if (!this.isDestroyed) showBlockLoadError(error, this.fetchContentDefaultError);
    }
    this.loaded = true;
    this.firstLoad.resolve();
  }

  private startLoad(): CoreLoadWatcher {
    const first = this.firstLoadWatcher;
    this.firstLoadWatcher = undefined;
    return first ?? this.pageLoads?.startComponentLoad(this) ?? this.ownLoads.startPageLoad(this, false);
  }

  /** Replaces stored data by those that the site has sent. */
  private async updateContent(): Promise<void> {
    try {
      await this.fetchContent(this.startLoad());
      this.failed = false;
    } catch (error) {
      this.logger.error('Error updating the content', error); // the data that are shown stay
    }
  }
}
