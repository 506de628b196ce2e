import { Directive, inject, Input, type OnChanges, type OnDestroy, type OnInit, type SimpleChanges } from '@angular/core';
import { CoreLoadsManager, type CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreNavigationParams, CoreSiteNavigationOptions } from '@/core/services/navigator';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreBlockConfig, CoreBlockRecord } from '../types';
import { showBlockLoadError } from './show-load-error';

/** Base of the components that show a block: first as it is stored, then as the site has it. */
@Directive()
export abstract class CoreBlockBaseComponent implements OnInit, OnChanges, OnDestroy {
  /** A key, or a text of the site. */
  @Input() title = '';
  @Input() block?: CoreBlockRecord;
  /** "course" on pages of a course, "user" on those of the user. */
  @Input() contextLevel = '';
  /** Id of that course or user. */
  @Input() instanceId?: number;
  @Input() link?: string | null;
  @Input() linkParams?: CoreNavigationParams | null;
  @Input() navOptions?: CoreSiteNavigationOptions | null;

  loaded = false;
  /** Whether the last load failed. Then what is shown is old, and an empty list means nothing. */
  failed = false;
  /** Shown when loading fails without a reason. */
  fetchContentDefaultError = '';

  protected isDestroyed = false;
  protected readonly logger: CoreLogger;
  private readonly firstLoad = new CorePromisedValue<void>();
  /** Looks after all that is in the page. */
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

  /** Waits for the end of the first load. */
  ready(): Promise<void> {
    return this.firstLoad;
  }

  /** Reads the data again from the site. */
  async refreshContent(showLoading = false): Promise<void> {
    if (showLoading) this.loaded = false;
    try {
      await this.invalidateContent();
    } catch (error) {
      this.logger.error('Error invalidating the content', error); // then what is stored has to do
    }
    await this.loadContent();
  }

  /** Loads the data again, unless that is under way. */
  async reloadContent(refresher?: CoreRefresher): Promise<void> {
    if (!this.loaded) return;
    this.loaded = false;
    await this.loadContent();
    refresher?.complete();
  }

  /** Has the stored data of the block read again the next time. */
  async invalidateContent(): Promise<void> {
    // for subclasses
  }

  /** A setting of the block as text. */
  protected getConfig(name: string): string | undefined {
    const value = this.block?.configsRecord?.[name]?.value;
    return value === undefined || value === null ? undefined : String(value as string | number);
  }

  protected isConfigOn(name: string): boolean {
    return this.getConfig(name) === '1';
  }

  /** @param watcher For all that is read, so that stored data can be shown first. */
  protected async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    void watcher; // for subclasses
  }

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

  /** Puts what the site has answered in the place of what was stored. */
  private async updateContent(): Promise<void> {
    try {
      await this.fetchContent(this.startLoad());
    } catch (error) {
      this.logger.error('Error updating the content', error); // what is shown is good enough
    }
  }
}

/** Several components may get the same record: its texts are read once. */
function readConfigs(block: CoreBlockRecord): void {
  if (!block.configs?.length || block.configsRecord) return;

  block.configsRecord = Object.fromEntries(block.configs.map(({ name, value }): [string, CoreBlockConfig] => (
    [name, { name, value: CoreTextUtils.parseJSON(String(value), value) }]
  )));
}
