import { Injectable, type ViewContainerRef } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreFilterState, type CoreFilterFormatTextOptions, type CoreFilterRecord } from '../types';
import { CoreFilterDefaultHandler } from './handlers/default-filter';

/** Does in the app what a filter of the site does, or what is left of it to do. */
export interface CoreFilterHandler extends CoreDelegateHandler {
  /** The site's name of the filter. */
  filterName: string;
  /** Changes a text before it is shown. */
  filter(text: string, filter: CoreFilterRecord, options: CoreFilterFormatTextOptions, siteId?: string): string | Promise<string>;
  /** Changes a text that is on the screen. */
  handleHtml(
    container: HTMLElement,
    filter: CoreFilterRecord,
    options: CoreFilterFormatTextOptions,
    viewContainerRef: ViewContainerRef,
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): void | Promise<void>;
  /** Whether there is anything to do for such a text. */
  shouldBeApplied(options: CoreFilterFormatTextOptions, site?: CoreSite): boolean;
}

/** The filters that the app applies itself. */
@Injectable({ providedIn: 'root' })
export class CoreFilterDelegateService extends CoreDelegate<CoreFilterHandler> {
  protected override handlerNameProperty = 'filterName';
  protected override featurePrefix = 'CoreFilterDelegate_';
  protected override defaultHandler = new CoreFilterDefaultHandler();

  constructor() {
    super('CoreFilterDelegate');
  }

  /** Whether the app knows any filter. */
  hasHandlers(): boolean {
    return Object.keys(this.handlers).length > 0;
  }

  /**
   * Applies filters to a text, one after the other.
   *
   * @param skipFilters Names of filters to leave out.
   */
  async filterText(
    text: string,
    filters: CoreFilterRecord[] = [],
    options: CoreFilterFormatTextOptions = {},
    skipFilters?: string[],
    siteId?: string,
  ): Promise<string> {
    await this.waitForHandlers();
    const site = await CoreSites.getSite(siteId);

    for (const filter of filters) {
      if (!this.isEnabledAndShouldApply(filter, options, site, skipFilters)) continue;
      try {
        text = await this.getHandler(filter.filter, true)?.filter(text, filter, options, siteId) || text;
      } catch (error) {
        this.logger.error(`Error applying filter${filter.filter}`, error);
      }
    }
    return text.replace(/<\/?nolink>/gi, ''); // a mark for the site's own filters
  }

  /** Lets filters finish a text that is on the screen, one after the other. */
  async handleHtml(
    container: HTMLElement,
    filters: CoreFilterRecord[],
    viewContainerRef: ViewContainerRef,
    options: CoreFilterFormatTextOptions = {},
    skipFilters?: string[],
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): Promise<void> {
    await this.waitForHandlers();
    const site = await CoreSites.getSite(siteId);

    for (const filter of filters) {
      if (!this.isEnabledAndShouldApply(filter, options, site, skipFilters)) continue;
      try {
        const handler = this.getHandler(filter.filter, true);
        await handler?.handleHtml(container, filter, options, viewContainerRef, component, componentId, siteId);
      } catch (error) {
        this.logger.error(`Error handling HTML${filter.filter}`, error);
      }
    }
  }

  /** All enabled filters, as if the site had switched them on in a context. */
  getEnabledFilters(contextLevel: string, instanceId: number): CoreFilterRecord[] {
    return Object.keys(this.handlers).filter((name) => this.hasHandler(name, true)).map((filter) => ({
      contextid: -1,
      contextlevel: contextLevel,
      instanceid: instanceId,
      filter,
      localstate: CoreFilterState.ON,
      inheritedstate: CoreFilterState.ON,
    }));
  }

  /** Whether the app has something to do for any of the filters, wherever they are on. */
  async shouldBeApplied(filters: CoreFilterRecord[], options: CoreFilterFormatTextOptions, site?: CoreSite): Promise<boolean> {
    await this.waitForHandlers();
    return filters.some((filter) => this.shouldFilterBeApplied(filter, options, site));
  }

  isEnabledAndShouldApply(
    filter: CoreFilterRecord, options: CoreFilterFormatTextOptions, site?: CoreSite, skipFilters?: string[],
  ): boolean {
    const state = filter.localstate === CoreFilterState.INHERIT ? filter.inheritedstate : filter.localstate;
    return state !== CoreFilterState.OFF && this.shouldFilterBeApplied(filter, options, site) && !skipFilters?.includes(filter.filter);
  }

  shouldFilterBeApplied(filter: CoreFilterRecord, options: CoreFilterFormatTextOptions, site?: CoreSite): boolean {
    return this.getHandler(filter.filter, true)?.shouldBeApplied(options, site) ?? false;
  }

  private async waitForHandlers(): Promise<void> {
    if (this.hasHandlers()) await this.handlersInitPromise;
  }
}

export const CoreFilterDelegate = makeSingletonProxy(CoreFilterDelegateService);
