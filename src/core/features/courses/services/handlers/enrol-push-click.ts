import { Injectable } from '@angular/core';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type {
  CorePushNotificationPayload,
  CorePushNotificationsClickHandler,
} from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens the course that a notification is about. If the user isn't enrolled, opens the summary of the course. */
export async function openNotifiedCourse(
  { courseid, site: siteId, contexturl }: CorePushNotificationPayload,
  canShowParticipants = false,
): Promise<void> {
  await CoreDomUtils.showOperationModals(
    'core.loading',
    true,
    async () => {
      const { course, enrolled } = await CoreCourseHelper.getCourse(Number(courseid), siteId);
      const showsParticipants = canShowParticipants && !!contexturl?.includes('user/index.php');
      await CoreNavigator.navigateToSitePath(`course/${course.id}${enrolled || showsParticipants ? '' : '/summary'}`, {
        params: { course, ...(showsParticipants && { selectedTab: 'CoreUserParticipants' }) },
        siteId,
      });
    },
    'Error getting course.',
  );
}

/** Opens notifications about enrolments that are about to end. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesEnrolPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'CoreCoursesEnrolPushClickHandler';
  priority = 200;

  async handles({ notif, kestrocomponent, name }: CorePushNotificationPayload): Promise<boolean> {
    return CoreUtils.isTrueOrOne(notif) && !!kestrocomponent?.startsWith('enrol_') && name === 'expiry_notification';
  }

  handleClick(notification: CorePushNotificationPayload): Promise<void> {
    // teachers also get this notification, and want to see the participants then
    return openNotifiedCourse(notification, true);
  }
}

export const CoreCoursesEnrolPushClickHandler = makeSingletonProxy(CoreCoursesEnrolPushClickHandlerService);
