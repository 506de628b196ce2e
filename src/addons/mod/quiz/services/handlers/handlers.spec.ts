/*
 * Runs the quiz download, link and notification handlers against a demo site that is set up anew
 * before each test. The download tests follow one chain: a prefetch starts or reads an attempt,
 * and the package status then depends on whether the last attempt is still open. The navigation
 * tests replace the navigator and the course helper with spies, so they check which page would
 * open without opening it. Requests that reach the demo site are recorded in its received list,
 * which lets tests prove that a request was made or left out.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { findQuiz } from '../../../../../../demo-site/quizzes/quizzes';
import type { DemoSite } from '../../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { PRACTICE, Quizzes, useQuizzes } from '../../testing';
import { AddonModQuiz } from '../quiz';
import { AddonModQuizPrefetchHandler, AddonModQuizPrefetchHandlerService } from './prefetch';
import { AddonModQuizPushClickHandler } from './push-click';
import { AddonModQuizReviewLinkHandler } from './review-link';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useQuizzes());
});

describe('downloads of quizzes', () => {
  // A function and not a value, because the tests ask again after each step that may change the
  // stored status.
  const status = (): Promise<string> =>
    CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_QUIZ_COMPONENT, Quizzes.OFFLINE);
  let module: CoreCourseModuleData;
  beforeEach(async () => {
    module = await CoreCourse.getModule(Quizzes.OFFLINE, PRACTICE);
  });

  it('are for quizzes that can be attempted offline', async () => {
    // Only the id is swapped: isDownloadable looks the quiz up by course and module id, so the
    // rest of the copied module doesn't matter here.
    const downloadable = (id: number): Promise<boolean> =>
      AddonModQuizPrefetchHandler.isDownloadable({ ...module, id }, PRACTICE);
    expect(await Promise.all([Quizzes.OFFLINE, Quizzes.SEVERAL_PAGES].map(downloadable))).toEqual([true, false]);
  });

  it('begin an attempt, and are of no use once it is over', async () => {
    // With the defaults the user is not asked and a new attempt may start, so exactly one attempt
    // in progress must exist afterwards.
    await AddonModQuizPrefetchHandler.prefetch(module, PRACTICE);
    const quiz = await AddonModQuiz.getQuiz(PRACTICE, module.id);
    const [attempt, ...others] = await AddonModQuiz.getUserAttempts(quiz.id);
    expect([attempt.state, others.length, await status()]).toEqual(['inprogress', 0, CoreConstants.DOWNLOADED]);

    await AddonModQuiz.processAttemptOnline(attempt.id, {}, { confirmdatasaved: '1' }, true);
    // Ending the attempt on the site leaves the package status alone. This call reads the attempts
    // again, finds the last one finished and takes the download back.
    await AddonModQuizPrefetchHandler.setStatusAfterPrefetch(quiz, { readingStrategy: 2 });
    expect(await status()).toBe(CoreConstants.NOT_DOWNLOADED);
  });

  it('begin none when the end of the app has broken them off, also if a sync ends them meanwhile', async () => {
    const handler = TestBed.inject(AddonModQuizPrefetchHandlerService);
    CoreCourseModulePrefetchDelegate.registerHandler(handler);
    await CoreCourseModulePrefetchDelegate.whenHandlersUpdated();
    // The spy has to sit on the very instance that is registered, and before the status is
    // determined, as that is what calls resume.
    const resume = vi.spyOn(handler, 'resume');
    CoreCourseModulePrefetchDelegate.determineModuleStatus(module, CoreConstants.DOWNLOADING);
    // Waits for the promise that resume returned. It prefetches with canStart false, finds no
    // attempt, and so sets the status back to not downloaded.
    await resume.mock.results[0].value;
    expect(demoSite.received.map(({ name }) => name)).not.toContain('mod_quiz_start_attempt');
    expect(await status()).toBe(CoreConstants.NOT_DOWNLOADED);
  });

  it('can be refreshed with their last attempt, which never begins one', async () => {
    const quiz = await AddonModQuiz.getQuiz(PRACTICE, module.id);
    const preflightData = { confirmdatasaved: '1' };
    // Without a last attempt there are no pages to read, and the attempt list must stay empty.
    await AddonModQuizPrefetchHandler.prefetchQuizAndLastAttempt(quiz);
    expect(await AddonModQuiz.getUserAttempts(quiz.id)).toEqual([]);

    await AddonModQuizPrefetchHandler.prefetch(module, PRACTICE);
    const [{ id, uniqueid }] = await AddonModQuiz.getUserAttempts(quiz.id);
    // Saves an answer on the site without ending the attempt, so the copy from the prefetch is now
    // older than the site's. Field names carry the attempt's uniqueid and the question's slot:
    // with uniqueid 7 the answer is sent as q7:1_answer.
    await AddonModQuiz.processAttemptOnline(
      id,
      { [`q${uniqueid}:1_answer`]: 'top', [`q${uniqueid}:1_:sequencecheck`]: '1' },
      preflightData,
    );
    await AddonModQuizPrefetchHandler.prefetchQuizAndLastAttempt(quiz);
    // From here on only stored data can answer, so finding the new value proves that the refresh
    // replaced the page.
    demoSite.offline = true;
    const { questions } = await AddonModQuiz.getAttemptData(id, 0, preflightData, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE,
    });
    expect([questions[0].html.includes('value="top"'), await status()]).toEqual([true, CoreConstants.DOWNLOADED]);
  });

  it('tell why there can be no attempt', async () => {
    // Set before the first attempt ends, so that the site gives a reason against a second one. The
    // prefetch then wants to start an attempt, meets that reason and throws before any package is
    // marked as downloaded.
    findQuiz(demoSite, ({ id }) => id === module.id).delay = 600;
    const quiz = await AddonModQuiz.getQuiz(PRACTICE, module.id);
    const { id } = await AddonModQuiz.startAttempt(quiz.id, { confirmdatasaved: '1' });
    await AddonModQuiz.processAttemptOnline(id, {}, { confirmdatasaved: '1' }, true);
    await expect(AddonModQuizPrefetchHandler.prefetch(module, PRACTICE)).rejects.toThrow('You have to wait');
    expect(await status()).toBe(CoreConstants.NOT_DOWNLOADED);
  });
});

describe('ways to quizzes', () => {
  it('lead from links and notifications to the review', async () => {
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
    const openModule = vi
      .spyOn(TestBed.inject(CoreCourseHelperProvider), 'navigateToModule')
      .mockResolvedValue(undefined as never);
    const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
    const attempt = await AddonModQuiz.startAttempt(id, {});
    await AddonModQuiz.processAttemptOnline(attempt.id, {}, {}, true);
    const path = `mod_quiz/${PRACTICE}/${Quizzes.SEVERAL_PAGES}/review/${attempt.id}`;
    const url = `/mod/quiz/review.php?attempt=${attempt.id}`;
    const notification = {
      notif: 1,
      kestrocomponent: 'mod_quiz',
      name: 'submission',
      customdata: { instance: String(id) },
      courseid: PRACTICE,
      site: site.getId(),
    };

    expect(AddonModQuizReviewLinkHandler.handles(url)).toBe(true);
    await AddonModQuiz.getAttemptReview(attempt.id); // the site may have a newer one, as when a teacher has graded it
    // The parameters hold no page, so parseInt gives NaN, which handleReviewLink turns into -1.
    // The notification below has page=1 in its address and keeps 1.
    await AddonModQuizReviewLinkHandler.getActions([], url, { attempt: String(attempt.id) })[0].action!(site.getId());
    await AddonModQuizPushClickHandler.handleClick({ ...notification, contexturl: `${site.getURL()}${url}&page=1` });
    expect(navigate.mock.calls).toEqual([-1, 1].map((page) => [path, { params: { page }, siteId: site.getId() }]));
    // One request is the direct read above. The link adds the second, since it has to find the
    // quiz id after the stored review was invalidated. The notification brings the quiz id in
    // customdata.instance and needs none.
    expect(demoSite.received.filter(({ name }) => name === 'mod_quiz_get_attempt_review')).toHaveLength(2);

    // A submission whose address names no attempt leads to the quiz itself.
    await AddonModQuizPushClickHandler.handleClick({
      ...notification,
      contexturl: `${site.getURL()}/mod/quiz/view.php?id=${Quizzes.SEVERAL_PAGES}`,
    });
    // Without an address there is no module id, so nothing opens and the expected list holds just
    // the call before.
    await AddonModQuizPushClickHandler.handleClick({ ...notification, name: 'confirmation' });
    expect(openModule.mock.calls).toEqual([[Quizzes.SEVERAL_PAGES, { courseId: PRACTICE, siteId: site.getId() }]]);
    // The notification has no contexturl here, so emptying customdata leaves nothing to open and
    // it is turned down.
    const handled = [{}, { name: 'other' }, { customdata: {} }, { notif: 0 }].map((more) =>
      AddonModQuizPushClickHandler.handles({ ...notification, ...more }),
    );
    expect(await Promise.all(handled)).toEqual([true, false, false, false]);
  });
});
