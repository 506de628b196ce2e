import { Injectable } from '@angular/core';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CorePushNotificationPayload, CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens the course that a notification is about, or what people see of it who are not in it. */
export async function openNotifiedCourse(
  { courseid, site: siteId, contexturl }: CorePushNotificationPayload, canShowParticipants = false,
): Promise<void> {
  await CoreDomUtils.showOperationModals('core.loading', true, async () => {
    const { course, enrolled } = await CoreCourseHelper.getCourse(Number(courseid), siteId);
    const showsParticipants = canShowParticipants && !!contexturl?.includes('user/index.php');
    await CoreNavigator.navigateToSitePath(`course/${course.id}${enrolled || showsParticipants ? '' : '/summary'}`, {
      params: { course, ...showsParticipants && { selectedTab: 'CoreUserParticipants' } }, siteId,
    });
  }, 'Error getting course.');
}

/** Opens notifications about enrolments that come to their end. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesEnrolPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'CoreCoursesEnrolPushClickHandler';
  priority = 200;

  async handles({ notif, kestrocomponent, name }: CorePushNotificationPayload): Promise<boolean> {
    return CoreUtils.isTrueOrOne(notif) && !!kestrocomponent?.startsWith('enrol_') && name === 'expiry_notification';
  }

  handleClick(notification: CorePushNotificationPayload): Promise<void> {
    return openNotifiedCourse(notification, true); // teachers hear of it, too, and then want to see who is meant
  }
}

export const CoreCoursesEnrolPushClickHandler = makeSingletonProxy(CoreCoursesEnrolPushClickHandlerService);
