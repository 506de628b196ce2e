/*
 * Reads the recently opened activities from a site, gives each an icon address and title, and
 * records the visits in the app's own course data. An answer passes through addIcon and then
 * storeViews before it reaches the subscriber. Reading and invalidating share one cache key. The
 * promise version takes the first value of the same observable, so it stores visits as well.
 */
import { Injectable } from '@angular/core';
import { concatMap, type Observable } from 'rxjs';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreCourse, type CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreRxUtils } from '@/core/singletons/streams';

/** An activity that the user has opened. */
interface RecentItemAnswer {
  cmid: number;
  courseid: number;
  modname: string;
  name: string;
  coursename: string;
  /** An image, as HTML. */
  icon?: string;
  /** In seconds. */
  timeaccess: number;
  /** As it is written in HTML, so "&" may be "&amp;". */
  viewurl: string;
  purpose?: string;
}

export interface AddonBlockRecentlyAccessedItem extends RecentItemAnswer {
  iconUrl: string;
  /** What the icon stands for. */
  iconTitle?: string | null;
}

/**
 * Prefix of the cache key of this service, which keeps it apart from the keys of other services.
 */
const ROOT_CACHE_KEY = 'AddonBlockRecentlyAccessedItems::';

/** Reads which activities the user has opened last. */
@Injectable({ providedIn: 'root' })
export class AddonBlockRecentlyAccessedItemsProvider {
  /**
   * Finding the site is asynchronous, so the observable is built inside an async function. The
   * read may give more than one answer, and concatMap finishes the work on one before it starts on
   * the next, which keeps the answers in order.
   */
  getRecentItemsObservable({ siteId, readingStrategy }: CoreCourseReadOptions = {}): Observable<
    AddonBlockRecentlyAccessedItem[]
  > {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      return site
        .readObservable<RecentItemAnswer[]>(
          'block_recentlyaccesseditems_get_recent_items',
          {},
          {
            cacheKey: this.getRecentItemsCacheKey(),
            ...CoreSites.getReadingStrategyPreSets(readingStrategy),
          },
        )
        .pipe(
          concatMap(async (answer) => {
            // The icons are looked up side by side, and Promise.all keeps the order in which the
            // site listed the activities.
            const items = await Promise.all(answer.map(addIcon));
            // The id comes from the site that was found, as siteId may have been left out. This
            // waits for the lookup of known visits but not for the writes, so the items can be
            // emitted before the new times are stored.
            await this.storeViews(items, site.getId());
            return items;
          }),
        );
    });
  }

  getRecentItems(siteId?: string): Promise<AddonBlockRecentlyAccessedItem[]> {
    return CoreRxUtils.promiseOfFirstValue(this.getRecentItemsObservable({ siteId }));
  }

  async invalidateRecentItems(siteId?: string): Promise<void> {
    await invalidate(this.getRecentItemsCacheKey(), siteId);
  }

  /**
   * Reading and invalidating must use the same key, or an invalidation would miss the stored
   * answer.
   */
  getRecentItemsCacheKey(): string {
    return `${ROOT_CACHE_KEY}recentitems`;
  }

  /** Stores when activities were opened. The user may have opened them on another device, so the later time counts. */
  private async storeViews(items: RecentItemAnswer[], siteId: string): Promise<void> {
    // One lookup covers all the activities, and the result is indexed by cmid.
    const views = await CoreCourse.getCertainModulesViewed(
      items.map(({ cmid }) => cmid),
      siteId,
    );
    for (const { cmid, courseid, timeaccess } of items) {
      const view = views[cmid];
      // The site counts in seconds and the stored visits in milliseconds: 1700000000 becomes
      // 1700000000000.
      const time = timeaccess * 1000;
      // A stored time that is equal or later wins. With 1700000000500 stored and 1700000000000
      // from the site, nothing is written, and reading the same answer twice does not write twice.
      if (view && view.timeaccess >= time) continue;
      // The write is not awaited and its errors are dropped, so a failed one neither delays nor
      // breaks the list. The known section is passed along, because the site's answer does not
      // name one.
      void CoreUtils.ignoreErrors(
        CoreCourse.storeModuleViewed(courseid, cmid, { timeaccess: time, sectionId: view?.sectionId, siteId }),
      );
    }
  }
}

export const AddonBlockRecentlyAccessedItems = makeSingletonProxy(AddonBlockRecentlyAccessedItemsProvider);

/**
 * The site sends the icon as an HTML image, so the address and the title are read from its
 * attributes.
 */
async function addIcon(item: RecentItemAnswer): Promise<AddonBlockRecentlyAccessedItem> {
  const { icon, modname } = item;
  const getAttribute = (name: string) => (icon ? CoreDomUtils.getHTMLElementAttribute(icon, name) : null);
  // Without an icon or a src the attribute is null, which becomes undefined here so that the
  // delegate is asked with the module name alone.
  const iconUrl = await CoreCourseModuleDelegate.getModuleIconSrc(modname, getAttribute('src') ?? undefined);
  return { ...item, iconUrl, iconTitle: getAttribute('title') };
}
