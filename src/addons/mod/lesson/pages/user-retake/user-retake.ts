/*
 * Shows the retakes of one student in a lesson and lets the viewer switch between them. On start
 * the route gives the course, module and user; fetchData then loads the lesson and the overview of
 * retakes, picks a retake and hands it to setRetake, which reads and formats its pages. Switching
 * goes straight to setRetake, while a refresh first invalidates the cached data and then runs
 * fetchData again. These paths share selectedRetake, which is set before a request starts, and
 * previousSelectedRetake, which is set only once the answer has been put on show.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_MOD_LESSON_COMPONENT } from '../../constants';
import { AddonModLesson } from '../../services/lesson';
import { AddonModLessonHelper } from '../../services/lesson-helper';
import type { AddonModLessonAttemptOverview, AddonModLessonLessonWSData, AddonModLessonStudent } from '../../types';
import { type AddonModLessonFormattedRetake, formatRetake } from './format';

type LabelledAttempt = AddonModLessonAttemptOverview & { label: string };

/** What somebody has done in a lesson: each retake with all its pages. */
@Component({
  selector: 'page-addon-mod-lesson-user-retake',
  templateUrl: './user-retake.html',
  styleUrl: './user-retake.scss',
  standalone: false,
})
export class AddonModLessonUserRetakePage implements OnInit, OnDestroy {
  readonly component = ADDON_MOD_LESSON_COMPONENT;

  courseId = 0;
  cmId = 0;
  lesson?: AddonModLessonLessonWSData;
  student?: AddonModLessonStudent;
  attempts: LabelledAttempt[] = [];
  retake?: AddonModLessonFormattedRetake;
  /** Number of the retake that is shown, or about to be. */
  selectedRetake?: number;
  /**
   * Empty when the retake has no gradeinfo.
   */
  timeTakenReadable = '';
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  /**
   * Every successful fetchData calls this, but only the first call logs, so a refresh doesn't
   * count as another view. changeRetake calls performLogView directly, because each newly chosen
   * retake is a view of its own.
   */
  private readonly logView = CoreTime.once(() => this.performLogView());
  private userId = 0;
  /** Number of the last retake that could be read. */
  private previousSelectedRetake?: number;
  /**
   * Requests can outlast the page. Once this is set, their errors no longer open a modal over
   * whatever the user sees next.
   */
  private hasLeft = false;

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
    } catch (error) {
      // Without both ids nothing can be loaded, so the user is told and sent back. The page stays
      // in its loading state until it closes.
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    // A user id of 0 counts as missing too, because of "||": the link to a grade puts 0 in the
    // path when it names nobody, and the current user is shown then.
    this.userId = CoreNavigator.getRouteNumberParam('userId', { route }) || CoreSites.getCurrentSiteUserId();
    await this.fetchData();
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.hasLeft = true;
  }

  async changeRetake(retake: number): Promise<void> {
    if (retake === this.selectedRetake) return;
    this.loaded = false;
    try {
      await this.setRetake(retake);
      this.performLogView();
    } catch (error) {
      // setRetake has already moved the selection, so it is put back to the last retake that was
      // read. With retake 1 on show and a failed request for 2, it becomes 1 again. If none was
      // ever read, the selection stays.
      this.selectedRetake = this.previousSelectedRetake ?? this.selectedRetake;
      if (!this.hasLeft)
        void CoreDomUtils.showErrorModal(CoreUtils.addDataNotDownloadedError(error, 'Error getting attempt.'));
    } finally {
      this.loaded = true;
    }
  }

  async doRefresh(refresher?: CoreRefresher): Promise<void> {
    const { courseId, lesson, userId } = this;
    // A failed invalidation doesn't stop the refresh. If the first load failed there is no lesson
    // yet, and only the lesson data of the course can be invalidated.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModLesson.invalidateLessonData(courseId),
      ...(lesson
        ? [
            AddonModLesson.invalidateRetakesOverview(lesson.id),
            AddonModLesson.invalidateUserRetakesForUser(lesson.id, userId),
          ]
        : []),
    ]);
    await this.fetchData();
    await refresher?.complete();
  }

  private async fetchData(): Promise<void> {
    const { courseId, cmId, userId } = this;
    try {
      const lesson = (this.lesson = await AddonModLesson.getLesson(courseId, cmId, { cmId }));
      const overview = await AddonModLesson.getRetakesOverview(lesson.id, { cmId });
      const student = overview?.students?.find(({ id }) => id === userId);
      if (!student) throw new CoreError(Translate.instant('addon.mod_lesson.cannotfinduser'));
      const last = student.attempts.at(-1);
      if (!last) throw new CoreError(Translate.instant('addon.mod_lesson.cannotfindattempt'));

      const wanted = CoreNavigator.getRouteNumberParam('retake', { route: this.route });
      // A retake chosen earlier wins, so a refresh keeps it. Next comes the one in the route, if
      // the student has it, and then the last. With retakes 0, 1 and 2, a route asking for 5 ends
      // at 2, while one asking for 0 gets 0, since "??" lets zero through.
      const retake =
        this.selectedRetake ?? student.attempts.find(({ try: number }) => number === wanted)?.try ?? last.try;
      // if the profile can't be read, the name is shown without a picture
      const profile = await CoreUser.getProfile(userId, courseId, true).catch(() => undefined);
      this.attempts = student.attempts.map((attempt) => ({
        ...attempt,
        label: AddonModLessonHelper.getRetakeLabel(attempt),
      }));
      this.student = {
        ...student,
        bestgrade: CoreTextUtils.roundToDecimals(student.bestgrade, 2),
        profileimageurl: profile?.profileimageurl,
      };
      await this.setRetake(retake);
      this.logView();
    } catch (error) {
      if (!this.hasLeft) void CoreDomUtils.showErrorModalDefault(error, 'Error getting data.');
    }
  }

  private async setRetake(number: number): Promise<void> {
    const { lesson, cmId, userId } = this;
    if (!lesson) return;
    // Set before the request, so that the check after it can tell whether this retake is still
    // wanted.
    this.selectedRetake = number;
    const retake = formatRetake(await AddonModLesson.getUserRetake(lesson.id, number, { cmId, userId }));
    if (this.selectedRetake !== number) return; // the user has chosen another one meanwhile
    this.retake = retake;
    this.timeTakenReadable = retake.userstats.gradeinfo ? CoreTime.formatTime(retake.userstats.timetotake) : '';
    // Reached only after a successful read that is still current, which makes it a sound value for
    // changeRetake to fall back on.
    this.previousSelectedRetake = number;
  }

  private performLogView(): void {
    const { lesson, cmId, userId, selectedRetake } = this;
    if (!lesson) return;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_lesson_get_user_attempt',
      name: `${lesson.name}: ${Translate.instant('addon.mod_lesson.detailedstats')}`,
      data: { id: lesson.id, userid: userId, try: selectedRetake, category: 'lesson' },
      url: `/mod/lesson/report.php?id=${cmId}&action=reportdetail&userid=${userId}&try=${selectedRetake}`,
    });
  }
}
