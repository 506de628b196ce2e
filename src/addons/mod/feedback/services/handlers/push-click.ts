/*
 * Decides whether a push notification belongs to feedback and opens the matching page. A
 * submission goes to the helper that also serves links to responses; a message leads to the
 * feedback's course module. Both take their ids from the address in the notification.
 */
import { Injectable } from '@angular/core';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FEEDBACK_FEATURE_NAME } from '../../constants';

/** Opens the response that a notification tells of, or the feedback that somebody should answer. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonModFeedbackPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_FEEDBACK_FEATURE_NAME;

  /**
   * All three conditions must hold. A new notification name needs a branch in handleClick too,
   * because anything but "submission" is treated as a message there.
   */
  async handles({ notif, kestrocomponent, name }: CorePushNotificationPayload): Promise<boolean> {
    return (
      CoreUtils.isTrueOrOne(notif) &&
      kestrocomponent === 'mod_feedback' &&
      (name === 'submission' || name === 'message')
    );
  }

  async handleClick({ name, contexturl = '', courseid, site }: CorePushNotificationPayload): Promise<void> {
    // The values are text: a query of "id=12&showcompleted=34" gives id "12" and showcompleted
    // "34". Hence the conversion to numbers below.
    const params = CoreUrlUtils.extractUrlParams(contexturl) as { id?: string; showcompleted?: string };
    if (name === 'submission') {
      const { AddonModFeedbackHelper } = await import('../feedback-helper');
      return AddonModFeedbackHelper.handleShowEntriesLink(params, site);
    }
    await CoreCourseHelper.navigateToModule(Number(params.id), { courseId: Number(courseid), siteId: site });
  }
}

export const AddonModFeedbackPushClickHandler = makeSingletonProxy(AddonModFeedbackPushClickHandlerService);
