/*
 * Loads a course together with the ways into it and takes the user through enrolling or entering
 * as a guest. ngOnInit settles the course id and the addresses, then getCourse fills the state the
 * template shows, and refreshData drops the stored answers and runs it again. Enrolment and access
 * are found out first; the methods that enrolMe and openCourse choose from are asked for only when
 * the user isn't enrolled. Since the user may leave during a request, pageDestroyed and
 * isCurrentView are checked before the course opens after enrolling.
 */
import { Component, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { ACTION_ENROL, EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreEnrol } from '@/core/features/enrol/services/enrol';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { CoreEnrolHelper } from '@/core/features/enrol/services/enrol-helper';
import type { CoreEnrolMethodRecord } from '@/core/features/enrol/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ModalController, Translate, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CorePath } from '@/core/singletons/path';
import { CoreTime } from '@/core/singletons/time';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { CoreCourseHelper } from '../../services/course-helper';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsMenuHandlerToDisplay,
} from '../../services/course-options-delegate';
import { getShownProgress } from '../../classes/progress';
import { describeMethods, showWaysIn, waitForEnrolled } from './enrolment';

/**
 * Describes a course for people who may not be enrolled yet, and lets them enrol. It is also shown in a panel beside
 * the course.
 */
@Component({
  selector: 'page-core-course-summary',
  templateUrl: './course-summary.html',
  styleUrl: './course-summary.scss',
  standalone: false,
})
export class CoreCourseSummaryPage implements OnInit, OnDestroy {
  /**
   * On a page this may be handed over by the page before, and it is used as long as the site gives
   * no better record.
   */
  @Input() course?: CoreCoursePageCourse;
  /** The course. It is only passed when the summary is shown in a panel. */
  @Input() courseId = 0;

  /**
   * Worked out in ngOnInit: an id passed as an input means a panel, and the default 0 means a page
   * that takes its id from the route.
   */
  isModal = false;
  isEnrolled = false;
  /**
   * True when the course can be read, or else when a guest method lets the user in.
   */
  canAccessCourse = true;
  /** Whether the user can only enter as a guest. */
  useGuestAccess = false;
  selfEnrolInstances: CoreEnrolMethodRecord[] = [];
  guestEnrolInstances: CoreEnrolMethodRecord[] = [];
  /** Whether there are ways to enrol that only work on the site. */
  hasBrowserEnrolments = false;
  /** Whether the site has sent the ways to enrol. Before that, the page must not say that there are none. */
  knowsEnrolments = false;
  dataLoaded = false;
  /** In per cent. Undefined when no progress is shown. */
  progress?: number;
  contactsExpanded = false;
  courseUrl = '';
  courseMenuHandlers: CoreCourseOptionsMenuHandlerToDisplay[] = [];

  private readonly route = inject(ActivatedRoute);
  private enrolUrl = '';
  /**
   * Set when the user leaves for the browser to enrol, and cleared on return, so one trip causes
   * one refresh.
   */
  private waitingForBrowserEnrol = false;
  private pageDestroyed = false;
  /** False while another tab of the main menu is selected. Opening the course would change to this one. */
  private isCurrentView = true;

  /**
   * The user may have enrolled in the browser before coming back to the app. Zone.run makes sure
   * that Angular notices the changes, as a platform event can arrive outside its zone.
   */
  private readonly resumeSubscription = CorePlatform.resume.subscribe(() =>
    Zone.run(() => {
      // If the page is still loading, the mark stays set and the next return to the app does the
      // refresh.
      if (!this.waitingForBrowserEnrol || !this.dataLoaded) return;
      this.waitingForBrowserEnrol = this.dataLoaded = false;
      void CoreUtils.ignoreErrors(this.refreshData());
    }),
  );

  /**
   * getCourse calls this after each load that succeeds, but once lets only the first call through,
   * so a refresh isn't logged as another view.
   */
  private readonly logView = CoreTime.once(({ id, fullname = '' }: CoreCoursePageCourse) =>
    CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_course_get_courses',
      name: fullname,
      data: { id, category: 'course' },
      url: `/enrol/index.php?id=${id}`,
    }),
  );

  async ngOnInit(): Promise<void> {
    const { route } = this;
    this.isModal = !!this.courseId;
    if (!this.isModal) {
      // Without a usable id there is nothing to load, so the page shows the error, goes back and
      // leaves the rest of the setup out.
      try {
        this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      } catch (error) {
        void CoreDomUtils.showErrorModal(error);
        void CoreNavigator.back();
        return;
      }
      this.course = CoreNavigator.getRouteParam<CoreCoursePageCourse>('course', { route });
    }

    const siteUrl = CoreSites.getRequiredCurrentSite().getURL();
    this.enrolUrl = CorePath.concatenatePaths(siteUrl, `enrol/index.php?id=${this.courseId}`);
    this.courseUrl = CorePath.concatenatePaths(siteUrl, `course/view.php?id=${this.courseId}`);
    await this.getCourse();
  }

  ionViewWillEnter(): void {
    this.isCurrentView = true;
  }

  /**
   * Ionic calls this when the page is covered or another tab is selected, while the page itself
   * lives on. That is why leaving and being destroyed are kept apart.
   */
  ionViewWillLeave(): void {
    this.isCurrentView = false;
  }

  ngOnDestroy(): void {
    this.pageDestroyed = true;
    this.resumeSubscription.unsubscribe();
  }

  /**
   * When dropping the stored answers fails, the promise still rejects, but only after the page has
   * loaded again and the refresher has closed. Most callers here ignore that, while
   * selfEnrolInCourse takes it as a reason not to open the course.
   */
  async refreshData(refresher?: CoreRefresher): Promise<void> {
    const { courseId } = this;
    const id = String(courseId);
    try {
      // The methods are those of the last load, so they have to be invalidated before getCourse
      // replaces the two lists.
      await CoreUtils.allPromises([
        CoreCourses.invalidateUserCourses(),
        CoreCourses.invalidateCourse(courseId),
        CoreCourses.invalidateCoursesByField('id', id),
        CoreCourseOptionsDelegate.clearAndInvalidateCoursesOptions(courseId),
        CoreEnrol.invalidateCourseEnrolmentMethods(courseId),
        ...[...this.selfEnrolInstances, ...this.guestEnrolInstances].map((method) =>
          CoreEnrolDelegate.invalidate(method),
        ),
      ]);
    } finally {
      await this.getCourse();
      await refresher?.complete();
    }
  }

  /** @param replace Whether the course replaces this page. */
  async openCourse(replace = false): Promise<void> {
    if (!this.canAccessCourse || !this.course || this.isModal) return;

    const { guestEnrolInstances: methods } = this;
    const loading = await CoreDomUtils.showModalLoading();
    const hasAccess = await CoreCourseHelper.userHasAccessToCourse(this.courseId);
    await loading.dismiss();

    // With access of their own, or without any guest method to ask, users enter directly. A single
    // guest method is asked at once, and with several the user chooses first.
    if (hasAccess || !methods.length) await this.enterCourse(replace);
    else if (methods.length === 1) await this.validateAccessAndOpen(methods[0], replace);
    else
      await showWaysIn(
        'core.course.viewcourse',
        describeMethods(methods, (method) => void this.validateAccessAndOpen(method, replace)),
      );
  }

  async enrolMe(): Promise<void> {
    const { selfEnrolInstances: methods, hasBrowserEnrolments } = this;
    // A single way starts without a menu. One method and the browser together make a menu of two
    // entries, with the browser last.
    if (methods.length === 1 && !hasBrowserEnrolments) return this.selfEnrolInCourse(methods[0]);
    if (!methods.length && hasBrowserEnrolments) return this.browserEnrol();

    const ways = describeMethods(methods, (method) => void this.selfEnrolInCourse(method));
    if (hasBrowserEnrolments)
      ways.push([Translate.instant('core.courses.completeenrolmentbrowser'), () => void this.browserEnrol()]);
    await showWaysIn('core.courses.enrolme', ways);
  }

  openMenuItem({ data }: CoreCourseOptionsMenuHandlerToDisplay): void {
    // The handler's own parameters are spread last, so they can replace the course that is passed
    // by default.
    void CoreNavigator.navigateToSitePath(data.page, { params: { course: this.course, ...data.pageParams } });
  }

  toggleContacts(): void {
    this.contactsExpanded = !this.contactsExpanded;
  }

  closeModal(): void {
    void ModalController.dismiss();
  }

  /**
   * Errors of the main request are shown and not thrown, and the steps after it run in either
   * case, so the page leaves its loading state even when the site refuses.
   */
  private async getCourse(): Promise<void> {
    try {
      await this.getCourseData();
      if (this.course && !this.isModal) this.logView(this.course);
    } catch (error) {
      // Nobody is waiting for the message once the page is gone.
      if (!this.pageDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error getting enrolment data');
    }

    const { course } = this;
    this.progress = course && getShownProgress(course);
    // The menu depends on whether the user enters as a guest, so useGuestAccess has to be settled
    // by getCourseData before this.
    const menu = course ? CoreCourseOptionsDelegate.getMenuHandlersToDisplay(course, false, this.useGuestAccess) : [];
    this.courseMenuHandlers = await CoreUtils.ignoreErrors(menu, []); // if this fails, the rest of the page is shown
    this.dataLoaded = true;
  }

  private async getCourseData(): Promise<void> {
    const { courseId } = this;
    // A failed lookup counts as an answer here and not as an error: without own the user isn't
    // enrolled, and without known the course can't be read. getCourse is only asked when own is
    // missing.
    const own = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId));
    const known = own ?? (await CoreUtils.ignoreErrors(CoreCourses.getCourse(courseId)));
    const listed = await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId));
    // the user was enrolled in another way, for example on the site
    const isNews = !!own && !this.isEnrolled && this.knowsEnrolments;
    // isNews has to be worked out before this line, as it compares with the earlier value. On the
    // first load knowsEnrolments is still false, so a user who was enrolled all along causes no
    // event.
    this.isEnrolled = !!own;
    this.canAccessCourse = !!known;
    this.useGuestAccess = false;

    // A record from the site goes before the one that was passed in, and listed alone is the last
    // resort. When both exist, the five fields below come from listed, even where it leaves them
    // undefined.
    const held = known ?? this.course;
    if (held && listed) {
      const { customfields, contacts, displayname, categoryname, overviewfiles } = listed;
      this.course = { ...held, customfields, contacts, displayname, categoryname, overviewfiles };
    } else {
      this.course = held ?? listed;
    }
    // Sent once this.course is complete, because the event carries it.
    if (isNews) this.tellEnrolled();
    // For enrolled users the lists of methods are left as an earlier load filled them.
    if (!this.isEnrolled) await this.getEnrolmentInfo(listed?.enrollmentmethods);
  }

  /** Tells lists of courses that the user has got into this one. */
  private tellEnrolled(): void {
    const { courseId, course } = this;
    CoreEvents.trigger(
      EVENT_MY_COURSES_UPDATED,
      { courseId, course, action: ACTION_ENROL },
      CoreSites.getCurrentSiteId(),
    );
  }

  private async getEnrolmentInfo(methodTypes?: string[]): Promise<void> {
    const { self, guest, hasBrowser } = await CoreEnrolHelper.getEnrolmentsByType(this.courseId, methodTypes);
    this.selfEnrolInstances = self;
    this.guestEnrolInstances = guest;
    this.hasBrowserEnrolments = hasBrowser;
    // Only reached when the request above has succeeded. If it fails, the lists and this mark keep
    // their values and getCourse shows the error.
    this.knowsEnrolments = true;
    if (this.canAccessCourse) return;

    const results = await Promise.all(guest.map((method) => CoreEnrolDelegate.canAccess(method)));
    // One guest method that lets the user in is enough. With no guest methods some gives false,
    // and the course stays closed.
    this.canAccessCourse = this.useGuestAccess = results.some(({ canAccess }) => canAccess);
  }

  private async enterCourse(replace: boolean): Promise<void> {
    if (!this.course) return;
    await CoreCourseHelper.openCourse(this.course, { replace, params: { isGuest: this.useGuestAccess } });
  }

  private async validateAccessAndOpen(method: CoreEnrolMethodRecord, replace: boolean): Promise<void> {
    let isValid: boolean;
    try {
      isValid = await CoreEnrolDelegate.validateAccess(method);
    } catch {
      // the enrolment has shown the error itself, and this way to enrol may not exist any more
      await CoreUtils.ignoreErrors(this.refreshData());
      return;
    }
    // A plain false means that the method declined without an error, so the page stays as it is.
    if (isValid) await this.enterCourse(replace);
  }

  private async selfEnrolInCourse(method: CoreEnrolMethodRecord): Promise<void> {
    let isEnrolled: boolean;
    try {
      isEnrolled = await CoreEnrolDelegate.enrol(method);
    } catch {
      await CoreUtils.ignoreErrors(this.refreshData()); // the same as after the error above
      return;
    }
    // Not enrolled, but no error either, so there is nothing to reload.
    if (!isEnrolled) return;

    // Set before the reload, so that getCourseData sees no news and the event is sent only once,
    // by the call below.
    this.isEnrolled = true;
    this.dataLoaded = false;
    // The site may list the course only some time after the enrolment. The second argument ends
    // the wait early when the page has been destroyed.
    await waitForEnrolled(this.courseId, () => !this.pageDestroyed);
    // The outcome is kept as a value instead of being thrown, so the lists of courses are told
    // about the enrolment even when the refresh fails.
    const isReloaded = await CoreUtils.promiseWorks(this.refreshData());
    this.tellEnrolled();
    // if the user has gone to another page meanwhile, the course doesn't open
    if (isReloaded && this.isCurrentView && !this.pageDestroyed) await this.openCourse(true);
  }

  private async browserEnrol(): Promise<void> {
    try {
      await CoreDomUtils.showConfirm(
        Translate.instant('core.courses.browserenrolinstructions'),
        Translate.instant('core.courses.completeenrolmentbrowser'),
        Translate.instant('core.openinbrowser'),
      );
    } catch {
      // the user has cancelled
      return;
    }
    // Set before the browser opens, so the mark is there whenever the user returns, and only after
    // the question, so cancelling causes no refresh.
    this.waitingForBrowserEnrol = true;
    await CoreSites.getRequiredCurrentSite().openInBrowserWithAutoLogin(this.enrolUrl, undefined, {
      showBrowserWarning: false,
    });
  }
}
