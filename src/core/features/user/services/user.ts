import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** What a site tells of a person. */
export interface CoreUserProfile {
  id: number;
  fullname: string;
  email?: string;
  profileimageurl?: string;
}

/** The people of a site. */
@Injectable({ providedIn: 'root' })
export class CoreUserProvider {
  async getProfile(userId: number, courseId?: number, forceLocal = false, siteId?: string): Promise<CoreUserProfile> {
    void [courseId, forceLocal]; // profiles are the same in all courses, and not stored apart from the cache, yet
    const site = await CoreSites.getSite(siteId);
    const [user] = await site.read<CoreUserProfile[]>('core_user_get_users_by_field', { field: 'id', values: [String(userId)] }, {
      cacheKey: `qzUser:data:${userId}`,
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
    });
    if (!user) throw new CoreError('Cannot retrieve user info.');
    return user;
  }
}

export const CoreUser = makeSingletonProxy(CoreUserProvider);
