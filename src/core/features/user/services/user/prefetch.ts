/*
 * Fetches profiles and pictures of users ahead of time, and does nothing without a site. Both
 * methods first reduce their input to a set, so that a user or picture that occurs twice is
 * requested once per call. Then they start the requests together. Errors are caught per entry and
 * logged, so one failure doesn't stop the others, and callers don't learn of it.
 */
import { Injectable } from '@angular/core';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreUser } from '../user';
import { CoreUserHelper } from '../user-helper';

/** Stores data about users for times without a connection. Data that can't be read are missing later. */
@Injectable({ providedIn: 'root' })
export class CoreUserPrefetch {
  private readonly logger = CoreLogger.getInstance('CoreUserProvider');

  async prefetchProfiles(userIds: unknown[], courseId?: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!siteId) return;
    // Numbers and numeric strings become the same key, and whatever isn't above 0 falls out: `[5,
    // '5', null, 0, 'x']` leaves only 5.
    const ids = new Set(userIds.map((id) => (id === null ? NaN : Number(id))).filter((id) => id > 0));
    await Promise.all(
      [...ids].map(async (id) => {
        try {
          const { profileimageurl } = await CoreUser.getProfile(id, courseId, false, siteId);
          if (profileimageurl) await CoreFilepool.addToQueueByUrl(siteId, profileimageurl);
        } catch (error) {
          this.logger.warn(`Ignore error when prefetching user ${id}`, error);
        }
      }),
    );
  }

  async prefetchUserAvatars<T extends object>(
    entries: T[],
    propertyName: keyof T & string,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (!siteId) return;
    const urls = new Set(
      entries.filter((entry) => !showsInitials(entry, entry[propertyName])).map((entry) => entry[propertyName]),
    );
    await Promise.all(
      [...urls].map(async (url) => {
        if (!url) return;
        try {
          await CoreFilepool.addToQueueByUrl(siteId, String(url));
        } catch (error) {
          this.logger.warn(`Ignore error when prefetching user avatar ${String(url)}`, error);
        }
      }),
    );
  }
}

/** Whether the avatar of a user shows the initials, so that no picture is needed. */
function showsInitials(entry: { firstname?: string; lastname?: string }, url: unknown): boolean {
  // Both conditions count: a theme image is still fetched for a user without initials, and any
  // other picture even if there are initials.
  return !!CoreUserHelper.getUserInitials(entry) && CoreUrlUtils.isThemeImageUrl(String(url));
}
