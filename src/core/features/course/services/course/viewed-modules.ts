/*
 * Records when an activity was opened, in a table per site whose key is the pair of course id and
 * course module id. Storing a view writes the record first and then triggers an event with the
 * same data. The readers query by course, with the latest view first, or by a list of course
 * module ids. Database errors reach the caller in all of them.
 */
import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { inOrEqual } from '@/core/classes/database/conditions';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { lazyKeyedMap } from '@/core/classes/lazy-map';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { type CoreCourseViewedModule, VIEWED_MODULES_TABLE } from '../database';

export interface CoreCourseStoreModuleViewedOptions {
  /** In milliseconds; now by default. */
  timeaccess?: number;
  sectionId?: number;
  siteId?: string;
}

/** Stores which activities the user has opened on this device. */
@Injectable({ providedIn: 'root' })
export class CoreCourseViewedModules {
  private readonly views = lazyKeyedMap((siteId) =>
    asyncInstance(() =>
      CoreSites.getSiteTable<CoreCourseViewedModule, 'courseId' | 'cmId'>(VIEWED_MODULES_TABLE, {
        siteId,
        config: { cachingStrategy: CoreDatabaseCachingStrategy.None },
        primaryKeyColumns: ['courseId', 'cmId'],
        // Removes the destroyed table from the map, so that a later access doesn't reuse it.
        onDestroy: () => delete this.views[siteId],
      }),
    ),
  );

  async storeModuleViewed(
    courseId: number,
    cmId: number,
    options: CoreCourseStoreModuleViewedOptions = {},
  ): Promise<void> {
    const { timeaccess = Date.now(), sectionId, siteId = CoreSites.getCurrentSiteId() } = options;
    const view = { courseId, cmId, sectionId, timeaccess };
    // If the insert fails, the method rejects here and no event is triggered.
    await this.views[siteId].insert(view);
    CoreEvents.trigger(CoreEvents.COURSE_MODULE_VIEWED, view, siteId);
  }

  /** The activities that the user has opened, with the latest first. */
  async getViewedModules(
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseViewedModule[]> {
    return this.views[siteId].getMany({ courseId }, { sorting: [{ timeaccess: 'desc' }] });
  }

  async getLastModuleViewed(courseId: number, siteId?: string): Promise<CoreCourseViewedModule | undefined> {
    // Relies on the descending order of the list. An undefined siteId falls back to the current
    // site there, and an empty list gives undefined.
    return (await this.getViewedModules(courseId, siteId)).at(0);
  }

  /** The views of some activities, by course module id. */
  async getCertainModulesViewed(
    cmIds: number[] = [],
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<Record<number, CoreCourseViewedModule>> {
    // Without ids there is nothing to look up, so the database isn't asked.
    if (!cmIds.length) return {};

    const { sql, params } = inOrEqual(cmIds);
    const wanted = new Set(cmIds);
    // The SQL condition and the function must select the same records; the set makes the
    // function's lookup quick.
    const views = await this.views[siteId].getManyWhere({
      sql: `cmId ${sql}`,
      sqlParams: params,
      js: ({ cmId }) => wanted.has(cmId),
    });
    // Activities without a view have no entry, so callers must expect undefined. If one id was
    // stored under two courses, the later record in the result wins.
    return Object.fromEntries(views.map((view) => [view.cmId, view]));
  }
}
