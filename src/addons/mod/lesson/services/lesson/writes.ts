/*
 * Sends launches, answers, the end of a retake and views of a lesson to the site. A launch also
 * announces itself through tellDataSent; sending an answer or finishing a retake doesn't, so that
 * is left to the caller, as processPage does. Finishing a retake outside a review also prepares
 * the local cache for the next one, under the same keys that the reading side uses.
 */
import { Injectable } from '@angular/core';
import { invalidate, storeNew, updateStored } from '@/core/classes/site/invalidate';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_LESSON_COMPONENT, ADDON_MOD_LESSON_DATA_SENT_EVENT } from '../../constants';
import type {
  AddonModLessonDataSentData,
  AddonModLessonEOLItem,
  AddonModLessonFinishAttemptWSResponse,
  AddonModLessonFinishRetakeOptions,
  AddonModLessonFinishRetakeResponse,
  AddonModLessonFormData,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonLaunchAttemptWSResponse,
  AddonModLessonProcessPageOptions,
  AddonModLessonProcessPageWSResponse,
} from '../../types';
import {
  getAccessInformationCacheKey,
  getContentPagesViewedCacheKey,
  getQuestionsAttemptsCacheKey,
} from './cache-keys';
import { toParam } from './reads';

/** Tells the site what people do in lessons. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonWrites {
  /**
   * Starts a retake, or goes on with one.
   *
   * @param pageId Where the user goes on. Absent at the beginning.
   */
  async launchRetake(
    lessonId: number,
    password?: string,
    pageId?: number,
    review = false,
    siteId?: string,
  ): Promise<AddonModLessonLaunchAttemptWSResponse> {
    const site = await CoreSites.getSite(siteId);
    // Tests the type and not the truth of pageId, so an id of 0 would be sent too, while an absent
    // one leaves the parameter out.
    const params = {
      lessonid: lessonId,
      review,
      ...toParam(password),
      ...(typeof pageId === 'number' && { pageid: pageId }),
    };
    const answer = await site.write<AddonModLessonLaunchAttemptWSResponse>('mod_lesson_launch_attempt', params, {
      membersExpected: { messages: 'object' },
    });
    // Reached only once the site has answered, so a failed launch triggers no event.
    tellDataSent({ lessonId, type: 'launch' });
    return answer;
  }

  async processPageOnline(
    lessonId: number,
    pageId: number,
    data: AddonModLessonFormData,
    { password, review = false, siteId }: AddonModLessonProcessPageOptions = {},
  ): Promise<AddonModLessonProcessPageWSResponse> {
    const site = await CoreSites.getSite(siteId);
    // The function takes the form as a list of pairs: { a: 1 } becomes [{ name: 'a', value: 1 }].
    const fields = CoreUtils.objectToArrayOfObjects(data, 'name', 'value');
    const params = { lessonid: lessonId, pageid: pageId, data: fields, review, ...toParam(password) };
    return site.write('mod_lesson_process_page', params, { membersExpected: { newpageid: 'any' } });
  }

  async finishRetakeOnline(
    lessonId: number,
    { password, outOfTime = false, review = false, siteId, accessInfo }: AddonModLessonFinishRetakeOptions = {},
  ): Promise<AddonModLessonFinishRetakeResponse> {
    const site = await CoreSites.getSite(siteId);
    const params = { lessonid: lessonId, outoftime: outOfTime, review, ...toParam(password) };
    const answer = await site.write<AddonModLessonFinishAttemptWSResponse>('mod_lesson_finish_attempt', params, {
      membersExpected: { data: 'object' },
    });
    // A review doesn't begin a new retake, and without access information the number of the next
    // one is unknown. In both cases the cache is left alone.
    if (accessInfo && !review) {
      // the next retake may begin before the site can be asked again
      const next = accessInfo.attemptscount + 1;
      // If the count was 2, the retake just finished was number 2 and the next is 3. Setting
      // lastpageseen to 0 keeps the new retake from going on where the old one ended.
      const progress = { attemptscount: next, lastpageseen: 0 };
      const update = (stored: AddonModLessonGetAccessInformationWSResponse) => ({ ...stored, ...progress });
      // The empty lists let the new retake be read as one without viewed pages or attempts.
      // Waiting for all three means that the caller can begin the next retake as soon as this
      // method answers.
      await Promise.all([
        updateStored(getAccessInformationCacheKey(lessonId), update, siteId),
        storeNew({ pages: [] }, { cacheKey: getContentPagesViewedCacheKey(lessonId, next) }, siteId),
        storeNew(
          { attempts: [] },
          { cacheKey: getQuestionsAttemptsCacheKey(lessonId, next, site.getUserId()) },
          siteId,
        ),
      ]);
    }
    // Values are parsed while the data is still a list; then it is indexed by name, so that
    // callers can look up a single result directly.
    return { ...answer, data: CoreUtils.arrayToObject(answer.data.map(parseValue), 'name') };
  }

  logViewLesson(lessonId: number, password?: string, siteId?: string): Promise<void> {
    const params = { lessonid: lessonId, ...toParam(password) };
    return CoreCourseLogHelper.log('mod_lesson_view_lesson', params, ADDON_MOD_LESSON_COMPONENT, lessonId, siteId);
  }
}

/**
 * Marks the stored access information as outdated and tells listeners. The invalidation is started
 * first but not awaited, so a listener can't rely on its being done.
 */
export function tellDataSent(data: AddonModLessonDataSentData): void {
  // When the app began with the player, the lesson's page is not there yet. It would go on where the user was before.
  void CoreUtils.ignoreErrors(invalidate(getAccessInformationCacheKey(data.lessonId)));
  CoreEvents.trigger(ADDON_MOD_LESSON_DATA_SENT_EVENT, data, CoreSites.getCurrentSiteId());
}

/** Some values are records, written as JSON. Others are links, and stay as they are. */
function parseValue(item: AddonModLessonEOLItem): AddonModLessonEOLItem {
  const { value } = item;
  // Only non-empty strings other than '1' are parsed; parsing '1' would turn the string into a
  // number. '{"a":1}' becomes a record, while a link isn't valid JSON and comes back through the
  // second argument.
  return typeof value === 'string' && value && value !== '1'
    ? { ...item, value: CoreTextUtils.parseJSON<unknown>(value, value) }
    : item;
}
