/*
 * Recognises notifications about assignments and opens the assignment they link to, after dropping
 * its stored content.
 */
import { Injectable } from '@angular/core';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_FEATURE_NAME } from '../../constants';

/** Opens the assignment that a notification tells of. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonModAssignPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_ASSIGN_FEATURE_NAME;

  async handles({ notif, kestrocomponent, name }: CorePushNotificationPayload): Promise<boolean> {
    // All three conditions have to hold, so other notifications of the same component are left to
    // other handlers.
    return CoreUtils.isTrueOrOne(notif) && kestrocomponent === 'mod_assign' && name === 'assign_notification';
  }

  async handleClick({ contexturl = '', courseid, site }: CorePushNotificationPayload): Promise<void> {
    // The course module's id is taken from the link: `/mod/assign/view.php?id=42` gives 42.
    const moduleId = Number(CoreUrlUtils.extractUrlParams(contexturl)['id']);
    const courseId = Number(courseid);
    // Loads the assignment service at the first click, not when this handler is registered.
    const { AddonModAssign } = await import('../assign');
    // Has to finish before the navigation, or the page could still show what was stored before the
    // notification. Errors are ignored so that the assignment opens without a connection too.
    await CoreUtils.ignoreErrors(AddonModAssign.invalidateContent(moduleId, courseId, site));
    await CoreCourseHelper.navigateToModule(moduleId, { courseId, siteId: site });
  }
}

export const AddonModAssignPushClickHandler = makeSingletonProxy(AddonModAssignPushClickHandlerService);
