import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonBlockStripCourse } from '../../classes/courses-strip';

const ROOT_CACHE_KEY = 'AddonBlockStarredCourses::';

/** Reads the favourite courses of the user. */
@Injectable({ providedIn: 'root' })
export class AddonBlockStarredCoursesProvider {
  async getStarredCourses(siteId?: string): Promise<AddonBlockStripCourse[]> {
    const site = await CoreSites.getSite(siteId);
    return site.read('block_starredcourses_get_starred_courses', {}, { cacheKey: this.getStarredCoursesCacheKey() });
  }

  async invalidateStarredCourses(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.getStarredCoursesCacheKey());
  }

  getStarredCoursesCacheKey(): string {
    return `${ROOT_CACHE_KEY}starredcourses`;
  }
}

export const AddonBlockStarredCourses = makeSingletonProxy(AddonBlockStarredCoursesProvider);
