import { Injectable, type ViewContainerRef } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreFilterState, type CoreFilterFormatTextOptions, type CoreFilterRecord } from '../types';
import { CoreFilterDefaultHandler } from './handlers/default-filter';

/** Does the work of one of the site's filters in the app, or the part of it that is left for the app. */
export interface CoreFilterHandler extends CoreDelegateHandler {
  /** The name of the filter on the site. */
  filterName: string;
  /** Changes the HTML of a text before it is shown. */
  filter(
    text: string,
    filter: CoreFilterRecord,
    options: CoreFilterFormatTextOptions,
    siteId?: string,
  ): string | Promise<string>;
  /** Changes the elements of a text after it was shown. */
  handleHtml(
    container: HTMLElement,
    filter: CoreFilterRecord,
    options: CoreFilterFormatTextOptions,
    viewContainerRef: ViewContainerRef,
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): void | Promise<void>;
  /** Whether the filter has something to do for a text with these options. */
  shouldBeApplied(options: CoreFilterFormatTextOptions, site?: CoreSite): boolean;
}

/** Knows the filters that the app applies itself. */
@Injectable({ providedIn: 'root' })
export class CoreFilterDelegateService extends CoreDelegate<CoreFilterHandler> {
  protected override handlerNameProperty = 'filterName';
  protected override featurePrefix = 'CoreFilterDelegate_';
  protected override defaultHandler = new CoreFilterDefaultHandler();

  constructor() {
    super('CoreFilterDelegate');
  }

  /** Whether there is any handler. */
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
        text = (await this.getHandler(filter.filter, true)?.filter(text, filter, options, siteId)) || text;
      } catch (error) {
        this.logger.error(`Error applying filter${filter.filter}`, error);
      }
    }
    // this element only has a meaning for the site's own filters
    return text.replace(/<\/?nolink>/gi, '');
  }

  /** Calls the filters for a text that is shown, one after the other. */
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

  /** A record for each enabled filter, as if the site had switched all of them on. */
  getEnabledFilters(contextLevel: string, instanceId: number): CoreFilterRecord[] {
    return Object.keys(this.handlers)
      .filter((name) => this.hasHandler(name, true))
      .map((filter) => ({
        contextid: -1,
        contextlevel: contextLevel,
        instanceid: instanceId,
        filter,
        localstate: CoreFilterState.ON,
        inheritedstate: CoreFilterState.ON,
      }));
  }

  /** Whether the app has something to do for any of these filters, even if they are off in some contexts. */
  async shouldBeApplied(
    filters: CoreFilterRecord[],
    options: CoreFilterFormatTextOptions,
    site?: CoreSite,
  ): Promise<boolean> {
    await this.waitForHandlers();
    return filters.some((filter) => this.shouldFilterBeApplied(filter, options, site));
  }

  isEnabledAndShouldApply(
    filter: CoreFilterRecord,
    options: CoreFilterFormatTextOptions,
    site?: CoreSite,
    skipFilters?: string[],
  ): boolean {
    const state = filter.localstate === CoreFilterState.INHERIT ? filter.inheritedstate : filter.localstate;
    return (
      state !== CoreFilterState.OFF &&
      this.shouldFilterBeApplied(filter, options, site) &&
      !skipFilters?.includes(filter.filter)
    );
  }

  shouldFilterBeApplied(filter: CoreFilterRecord, options: CoreFilterFormatTextOptions, site?: CoreSite): boolean {
    return this.getHandler(filter.filter, true)?.shouldBeApplied(options, site) ?? false;
  }

  private async waitForHandlers(): Promise<void> {
    if (this.hasHandlers()) await this.handlersInitPromise;
  }
}

export const CoreFilterDelegate = makeSingletonProxy(CoreFilterDelegateService);
