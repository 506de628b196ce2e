/*
 * Leads from the push notification about a graded essay to the grades of its course. `handles`
 * tells from the payload whether the notification belongs here, and `handleClick` opens the grades
 * at the lesson's course module.
 */
import { Injectable } from '@angular/core';
import { isSafeNumber } from '@/core/constants';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LESSON_FEATURE_NAME } from '../../constants';

/** Opens the grade when an essay was graded. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonModLessonPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_LESSON_FEATURE_NAME;

  async handles({
    notif,
    kestrocomponent,
    name,
    customdata,
    courseid,
    site,
  }: CorePushNotificationPayload): Promise<boolean> {
    // All four conditions must hold. Without a `cmid` there would be no module for `handleClick`
    // to open.
    if (
      !CoreUtils.isTrueOrOne(notif) ||
      kestrocomponent !== 'mod_lesson' ||
      name !== 'graded_essay' ||
      !customdata?.cmid
    )
      return false;
    // Imported after the checks above, so that other notifications don't load the grades code from
    // here.
    const { CoreGrades } = await import('@/core/features/grades/services/grades');
    return CoreGrades.isPluginEnabledForCourse(Number(courseid), site);
  }

  async handleClick({ customdata, courseid, site }: CorePushNotificationPayload): Promise<void> {
    const moduleId = Number(customdata?.cmid);
    // `handles` only makes sure that there is some `cmid`; whether it is a usable number is found
    // out here.
    if (!isSafeNumber(moduleId)) return;
    const { CoreGradesHelper } = await import('@/core/features/grades/services/grades-helper');
    await CoreGradesHelper.goToGrades(Number(courseid), undefined, moduleId, site);
  }
}

export const AddonModLessonPushClickHandler = makeSingletonProxy(AddonModLessonPushClickHandlerService);
