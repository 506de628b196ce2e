/*
 * Holds the events that one day shows and hands them out as a single page of items, between which
 * the user can swipe. The day slides call setEvents first and reload the source afterwards, so
 * that the reload finds the new list.
 */
import type { ActivatedRouteSnapshot } from '@angular/router';
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import type { AddonCalendarEventToDisplay } from '../types';

/** The events that a day shows, so that the user can go from one to the next. */
export class AddonCalendarEventsSource extends CoreRoutedItemsManagerSource<AddonCalendarEventToDisplay> {
  private events: AddonCalendarEventToDisplay[] = [];

  /** @param DATE The day, as "MMDDY". */
  constructor(readonly DATE: string) {
    super();
  }

  override getItemPath({ id }: AddonCalendarEventToDisplay): string {
    return String(id);
  }

  override getItemQueryParams(): CoreNavigationParams {
    return { date: this.DATE };
  }

  setEvents(events: AddonCalendarEventToDisplay[]): void {
    this.events = events;
  }

  protected override async loadPageItems(): Promise<CoreItemsPage<AddonCalendarEventToDisplay>> {
    // A copy, because the day slide uses the same array as its filteredEvents: changes to the
    // page's list must not reach it.
    return { items: [...this.events] };
  }
}

export class AddonCalendarEventsSwipeItemsManager extends CoreSwipeNavigationItemsManager<
  AddonCalendarEventToDisplay,
  AddonCalendarEventsSource
> {
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    // Has to be the same text that getItemPath gives, such as "42" for the event 42, or the
    // current event isn't found among the items.
    return params['id'] as string;
  }
}
