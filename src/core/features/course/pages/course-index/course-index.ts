import { Component, DestroyRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreTabsOutletComponent } from '@/core/components/tabs-outlet/tabs-outlet';
import type { CoreTabsOutletTabInfo } from '@/core/components/tabs-outlet/types';
import { ACTION_PROGRESS_CHANGED, EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import { CoreReminders } from '@/core/features/reminders/services/reminders';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreNavigationOptions, type CoreNavigationParams, CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreColors } from '@/core/singletons/colors';
import { CoreEvents } from '@/core/singletons/events';
import { CorePath } from '@/core/singletons/path';
import { type CoreCoursePageCourse, getPageCourse } from '../../classes/page-course';
import { COURSE_CONTENTS_TAB } from '../../course-routing.module';
import { CoreCourse } from '../../services/course';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseOptionsDelegate } from '../../services/course-options-delegate';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';
import { getNewProgress, getShownProgress } from '../../classes/progress';

/** A tab of a course. The tabs of features have the name of their handler. */
interface CourseTab extends CoreTabsOutletTabInfo {
  name?: string;
  pageParams: Record<string, unknown>;
}

/** The parameters of the page with the contents. */
type ContentsParams = {
  course?: CoreCoursePageCourse;
  sectionId?: number;
  sectionNumber?: number;
  blockInstanceId?: number;
  isGuest?: boolean;
  moduleId?: number;
};

/** A course, with a tab for its contents and further tabs of features. */
@Component({
  selector: 'page-core-course-index',
  templateUrl: './course-index.html',
  styleUrl: './course-index.scss',
  standalone: false,
})
export class CoreCourseIndexPage implements OnInit, OnDestroy {
  course?: CoreCoursePageCourse;
  title = '';
  tabs: CourseTab[] = [];
  loaded = false;
  /** In per cent. Undefined when no progress is shown. */
  progress?: number;
  isContentsTab = true;
  fullScreenEnabled = false;

  @ViewChild(CoreTabsOutletComponent) private tabsComponent?: CoreTabsOutletComponent;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly currentPagePath = CoreNavigator.getRouteFullPath(this.route.snapshot);
  private readonly contentsParams: ContentsParams = {};
  private readonly contentsTab: CourseTab = { page: '', title: 'core.course', pageParams: this.contentsParams };
  private sections: CoreCourseSection[] = [];
  private sectionsSubscription?: Subscription;
  private isGuest = false;
  /** An activity that opens as soon as the first tab is shown. */
  private module?: CoreCourseModuleData;
  private modNavOptions?: CoreNavigationOptions;
  private openModule = true;
  private firstTabName?: string;
  /** The path with which the page was opened. After a reload, that may be the path of a tab. */
  private firstPath = '';

  private readonly observers = [
    CoreEvents.on(CoreEvents.SELECT_COURSE_TAB, ({ name, courseId, sectionId, sectionNumber }) => {
      // other courses may be open in other tabs of the main menu
      if (courseId && courseId !== this.course?.id) return;
      this.selectTab(name, sectionId, sectionNumber);
    }),
    CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion, changed }) => {
      const progress = changed !== false && this.course && getNewProgress(this.course, completion, this.sections);
      if (!this.course || typeof progress !== 'number') return;
      this.course.progress = progress;
      this.updateProgress();
    }),
    // The site has marked an activity as completed by itself.
    CoreEvents.on(EVENT_MY_COURSES_UPDATED, ({ action, courseId, progress }) => {
      if (action !== ACTION_PROGRESS_CHANGED || !this.course || courseId !== this.course.id) return;
      this.course.progress = progress;
      this.updateProgress();
    }),
    CoreEvents.on(CoreEvents.FULL_SCREEN_CHANGED, ({ enabled }) => (this.fullScreenEnabled = enabled)),
  ];

  constructor() {
    CoreNavigator.increaseRouteDepth(this.currentPagePath);
  }

  /** A light shade of the colour that the site has set for the course. */
  get colorTint(): string | undefined {
    return this.course?.color && CoreColors.lighter(this.course.color, 50);
  }

  /** Whether the course consists of one activity. That has its own button for the summary. */
  get isOneActivity(): boolean {
    return !!this.course && !CoreCourseFormatDelegate.canViewAllSections(this.course);
  }

  async ngOnInit(): Promise<void> {
    try {
      this.course = await getPageCourse(this.route);
    } catch (error) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return;
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      this.loaded = true;
      return;
    }

    // done first, as this begins to read the contents from the site
    this.loadBasinInfo(this.course);
    CoreReminders.clearDue({ component: 'course', instanceId: this.course.id });
    await this.readParams(this.course);
    this.firstPath = CoreNavigator.getCurrentPath();
    this.tabs = [this.contentsTab];
    this.loaded = true;
    await this.loadCourseHandlers();
  }

  ngOnDestroy(): void {
    this.sectionsSubscription?.unsubscribe();
    CoreNavigator.decreaseRouteDepth(this.currentPagePath);
    this.observers.forEach((observer) => observer.off());
  }

  ionViewDidEnter(): void {
    this.tabsComponent?.ionViewDidEnter();
  }

  ionViewDidLeave(): void {
    this.tabsComponent?.ionViewDidLeave();
  }

  /** When the first tab is shown, also opens the activity for which the page was opened. */
  tabSelected(tab: CoreTabsOutletTabInfo): void {
    this.isContentsTab = tab === this.contentsTab;
    if (!this.module || !this.course || !this.openModule) return;

    const { sectionId } = this.contentsParams;
    void CoreCourseHelper.openModule(this.module, this.course.id, { sectionId, modNavOptions: this.modNavOptions });
    this.module = undefined;
  }

  openCourseSummary(): void {
    if (this.course) void CoreCourseHelper.openCourseSummary(this.course);
  }

  private async readParams({ id }: CoreCoursePageCourse): Promise<void> {
    const { route } = this;
    const param = <T>(name: string): T | undefined => CoreNavigator.getRouteParam<T>(name, { route });
    const number = (name: string): number | undefined => CoreNavigator.getRouteNumberParam(name, { route });
    this.firstTabName = param('selectedTab');
    this.module = param('module');
    this.openModule = CoreNavigator.getRouteBooleanParam('openModule', { route }) ?? true;
    const modParams = param<CoreNavigationParams>('modParams');
    this.modNavOptions = param('modNavOptions') ?? (modParams && { params: modParams });

    const sectionId = number('sectionId');
    const sectionNumber = number('sectionNumber');
    this.contentsTab.page = CorePath.concatenatePaths(this.currentPagePath, COURSE_CONTENTS_TAB);
    Object.assign(this.contentsParams, {
      course: this.course,
      sectionId,
      sectionNumber,
      blockInstanceId: number('blockInstanceId'),
    });
    if (this.module) {
      this.contentsParams.moduleId = this.module.id;
      if (!sectionId && sectionNumber === undefined) this.contentsParams.sectionId = this.module.section;
    }

    this.isGuest =
      CoreNavigator.getRouteBooleanParam('isGuest', { route }) ??
      (await CoreCourseHelper.courseUsesGuestAccessInfo(id)).guestAccess;
    this.contentsParams.isGuest = this.isGuest;
  }

  /** Adds the tabs of features for this course. */
  private async loadCourseHandlers(): Promise<void> {
    if (!this.course) return;
    const handlers = await CoreUtils.ignoreErrors(
      CoreCourseOptionsDelegate.getHandlersToDisplay(this.course, false, this.isGuest),
      [],
    );
    const added = handlers.map(({ name, data }): CourseTab => ({
      ...data,
      name,
      page: CorePath.concatenatePaths(this.currentPagePath, data.page),
      pageParams: data.pageParams ?? {},
    }));
    // a new list, as the tabs component doesn't notice changes inside the old one
    this.tabs = [...this.tabs, ...added];

    const { firstTabName, firstPath } = this;
    const first = added.findIndex(({ name, page }) =>
      firstTabName ? name === firstTabName : `${firstPath}/`.startsWith(`${page}/`),
    );
    this.firstTabName = undefined;
    if (first < 0) return;
    await CoreUtils.nextTick();
    await this.tabsComponent?.selectByIndex(first + 1); // the tab with the contents is the first one
  }

  private loadBasinInfo(course: CoreCoursePageCourse): void {
    this.title = CoreCourseFormatDelegate.getCourseTitle(course);
    this.updateProgress();
    // The record may be of any of the types of courses, as only properties are used here that all of them can have.
    void CoreCoursesHelper.loadCourseColorAndImage(course);

    const options = { excludeContents: true, readingStrategy: CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND };
    this.sectionsSubscription = CoreCourse.getSectionsObservable(course.id, options).subscribe({
      next: (sections) => {
        this.sections = sections;
        this.title = CoreCourseFormatDelegate.getCourseTitle(course, sections);
      },
      // the page with the contents shows the error
      error: () => undefined,
    });
  }

  private updateProgress(): void {
    this.progress = this.course && getShownProgress(this.course);
  }

  /** Selects a tab by its name; the contents by default. */
  private selectTab(name?: string, sectionId?: number, sectionNumber?: number): void {
    if (name) {
      const index = this.tabs.findIndex((tab) => tab.name === name);
      if (index >= 0) void this.tabsComponent?.selectByIndex(index);
      return;
    }
    if (sectionId) this.contentsParams.sectionId = sectionId;
    if (sectionNumber !== undefined) this.contentsParams.sectionNumber = sectionNumber;
    void this.tabsComponent?.selectByIndex(0);
  }
}
