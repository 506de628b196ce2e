/*
 * Opens notifications about course requests in one of two places: a new request leads to the
 * site's page of pending requests in the browser, an approval to the course in the app. handles()
 * lets just these two names through, so handleClick takes whatever isn't a new request for an
 * approval.
 */
import { Injectable } from '@angular/core';
import type {
  CorePushNotificationPayload,
  CorePushNotificationsClickHandler,
} from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { CoreCourses } from '../courses';
import { openNotifiedCourse } from './enrol-push-click';

const REQUESTED = 'courserequested';
const APPROVED = 'courserequestapproved';

/** Opens notifications about requests for new courses. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesRequestPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'CoreCoursesRequestPushClickHandler';
  priority = 200;

  async handles({ notif, kestrocomponent, name }: CorePushNotificationPayload): Promise<boolean> {
    return CoreUtils.isTrueOrOne(notif) && kestrocomponent === 'kestro' && (name === REQUESTED || name === APPROVED);
  }

  async handleClick(notification: CorePushNotificationPayload): Promise<void> {
    if (notification.name === REQUESTED) {
      const site = await CoreSites.getSite(notification.site);
      await site.openInBrowserWithAutoLogin(CorePath.concatenatePaths(site.getURL(), 'course/pending.php'));
      return;
    }
    // An approval can change which courses the user has, so the stored list is invalidated before
    // the course is looked up. If that fails, the course is opened all the same.
    await CoreUtils.ignoreErrors(CoreCourses.invalidateUserCourses(notification.site));
    await openNotifiedCourse(notification);
  }
}

export const CoreCoursesRequestPushClickHandler = makeSingletonProxy(CoreCoursesRequestPushClickHandlerService);
