/*
 * Gives each method of a filter handler a neutral result: enabled, applied whenever asked, text
 * unchanged, nothing done to the HTML. A filter extends the class and overrides only the parts it
 * needs.
 */
import type { ViewContainerRef } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreFilterHandler } from '../filter-delegate';
import type { CoreFilterFormatTextOptions, CoreFilterRecord } from '../../types';

/** Base of the filters. It leaves every text as it is. */
export class CoreFilterDefaultHandler implements CoreFilterHandler {
  name = 'CoreFilterDefaultHandler';
  /**
   * Has to equal the `filter` of the site's records, as these are matched to handlers by it.
   */
  filterName = 'default';

  filter(
    text: string,
    filter: CoreFilterRecord,
    options: CoreFilterFormatTextOptions,
    siteId?: string,
  ): string | Promise<string>;
  /**
   * The overload above declares the arguments that subclasses may use; this body needs only the
   * text.
   */
  filter(text: string): string | Promise<string> {
    return text;
  }

  handleHtml(
    container: HTMLElement,
    filter: CoreFilterRecord,
    options: CoreFilterFormatTextOptions,
    viewContainerRef: ViewContainerRef,
    component?: string,
    componentId?: string | number,
    siteId?: string,
  ): void | Promise<void>;
  handleHtml(): void | Promise<void> {}

  async isEnabled(): Promise<boolean> {
    return true;
  }

  shouldBeApplied(options: CoreFilterFormatTextOptions, site?: CoreSite): boolean;
  shouldBeApplied(): boolean {
    return true;
  }
}
