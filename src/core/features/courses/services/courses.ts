import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** One course that the user is enrolled in. */
export interface CoreCoursesEnrolledCourse {
  id: number;
  shortname: string;
  fullname: string;
}

/** The courses of a site. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesProvider {
  /** The courses that the user is enrolled in. */
  async getUserCourses(
    preferCache = false, siteId?: string, readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<CoreCoursesEnrolledCourse[]> {
    const site = await CoreSites.getSite(siteId);
    const params = { userid: site.getUserId(), ...site.isVersionGreaterEqualThan('3.7') && { returnusercount: false } };

    return site.read<CoreCoursesEnrolledCourse[]>('core_enrol_get_users_courses', params, {
      cacheKey: 'qzCourses:usercourses',
      getCacheUsingCacheKey: true,
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy ?? (preferCache ? CoreSitesReadingStrategy.PREFER_CACHE : undefined)),
    });
  }
}

export const CoreCourses = makeSingletonProxy(CoreCoursesProvider);
