/*
 * Decides whether a push notification concerns a quiz and opens what it points to. A click takes
 * one of two ways, chosen by the parameters in the notification's address: to the review of an
 * attempt, or else to the quiz module. The quiz services are imported only when a click needs
 * them.
 */
import { Injectable } from '@angular/core';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_FEATURE_NAME } from '../../constants';

/** Opens what notifications about quizzes tell of. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizPushClickHandlerService implements CorePushNotificationsClickHandler {
  protected readonly SUPPORTED_NAMES = ['submission', 'confirmation', 'attempt_overdue'];

  name = 'AddonModQuizPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_QUIZ_FEATURE_NAME;

  async handles({
    notif,
    kestrocomponent,
    name = '',
    customdata,
    contexturl,
  }: CorePushNotificationPayload): Promise<boolean> {
    return (
      CoreUtils.isTrueOrOne(notif) &&
      kestrocomponent === 'mod_quiz' &&
      this.SUPPORTED_NAMES.includes(name) &&
      !!(customdata?.instance || contexturl)
    );
  }

  async handleClick({ name, customdata, contexturl = '', courseid, site }: CorePushNotificationPayload): Promise<void> {
    const { id, attempt, page } = CoreUrlUtils.extractUrlParams(contexturl);
    const instance = customdata?.instance;
    // All four conditions are needed. A submission whose address has an attempt but no page goes
    // on below, where it opens nothing unless the address also has an id.
    if (name === 'submission' && instance && attempt !== undefined && page !== undefined) {
      const { AddonModQuizHelper } = await import('../quiz-helper');
      return AddonModQuizHelper.handleReviewLink(Number(attempt), Number(page), Number(instance), site);
    }

    const moduleId = Number(id);
    const courseId = Number(courseid);
    // A missing id becomes NaN, which ends the click here without an error.
    if (!moduleId) return;
    const { AddonModQuiz } = await import('../quiz');
    // Done before the page opens, so that it doesn't show outdated content. A failure must not
    // keep the user from the quiz.
    await CoreUtils.ignoreErrors(AddonModQuiz.invalidateContent(moduleId, courseId, site));
    await CoreCourseHelper.navigateToModule(moduleId, { courseId, siteId: site });
  }
}

export const AddonModQuizPushClickHandler = makeSingletonProxy(AddonModQuizPushClickHandlerService);
