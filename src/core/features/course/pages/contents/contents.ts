import { ChangeDetectorRef, Component, ElementRef, forwardRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CORE_REFRESH_CONTEXT, type CoreRefreshContext } from '@/core/classes/refresh-context';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CORE_COURSE_CONTENTS_HOST, type CoreCourseContentsHost } from '../../classes/contents-host';
import { type CoreCoursePageCourse, getPageCourse } from '../../classes/page-course';
import { CoreCourseFormatComponent } from '../../components/course-format/course-format';
import { CoreCourse } from '../../services/course';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModulePrefetchDelegate } from '../../services/course-module-prefetch-delegate';
import { CoreCourseSync, CoreCourseSyncProvider } from '../../services/course-sync';
import type { CoreCourseModuleCompletionData, CoreCourseSectionWithStatus } from '../../types';
import { createCompletionUpdater, loadPageSections } from './sections';

/** The first tab of a course: its contents. */
@Component({
  selector: 'page-core-course-contents',
  templateUrl: './contents.html',
  providers: [
    { provide: CORE_REFRESH_CONTEXT, useExisting: forwardRef(() => CoreCourseContentsPage) },
    { provide: CORE_COURSE_CONTENTS_HOST, useExisting: forwardRef(() => CoreCourseContentsPage) },
  ],
  standalone: false,
})
export class CoreCourseContentsPage implements OnInit, OnDestroy, CoreRefreshContext, CoreCourseContentsHost {
  course?: CoreCoursePageCourse;
  sections?: CoreCourseSectionWithStatus[];
  sectionId?: number;
  sectionNumber?: number;
  blockInstanceId?: number;
  moduleId?: number;
  isGuest = false;
  dataLoaded = false;
  updatingData = false;
  displayRefresher = false;

  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild(CoreCourseFormatComponent) private formatComponent?: CoreCourseFormatComponent;
  @ViewChild(CoreCourseFormatComponent, { read: ElementRef }) private formatElement?: ElementRef<HTMLElement>;

  private readonly route = inject(ActivatedRoute);
  private readonly changeDetector = inject(ChangeDetectorRef);
  /** Whether the site sends what is completed together with the sections. */
  private modulesHaveCompletion = false;
  private updateStoredCompletion?: () => void;
  private readonly observers: CoreEventObserver[] = [];
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    const number = (name: string): number | undefined => CoreNavigator.getRouteNumberParam(name, { route: this.route });
    this.sectionId = number('sectionId');
    this.sectionNumber = number('sectionNumber');
    this.blockInstanceId = number('blockInstanceId');
    this.moduleId = number('moduleId');
    this.isGuest = !!CoreNavigator.getRouteBooleanParam('isGuest', { route: this.route });
    try {
      this.course = await getPageCourse(this.route);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    this.updateStoredCompletion = createCompletionUpdater(this.course.id, () => this.modulesHaveCompletion);
    void this.listenToCompletion(this.course);
    await this.loadData(false, true);
    this.dataLoaded = true;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
  }

  ionViewDidEnter(): void {
    this.formatComponent?.ionViewDidEnter();
  }

  ionViewDidLeave(): void {
    this.formatComponent?.ionViewDidLeave();
  }

  /** Reads everything again. */
  async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(this.invalidateData());
    try {
      await this.loadData(true, true);
    } finally {
      if (this.displayRefresher) await CoreUtils.ignoreErrors(this.formatComponent?.doRefresh(refresher) ?? Promise.resolve());
      await refresher?.complete();
    }
  }

  refreshContext(): Promise<void> {
    return this.showLoadingAndRefresh(true);
  }

  private async listenToCompletion(course: CoreCoursePageCourse): Promise<void> {
    if (!await CoreCourseFormatDelegate.shouldRefreshWhenCompletionChanges(course) || this.isDestroyed) return;

    this.observers.push(
      CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, ({ courseId }) => {
        if (courseId === course.id) void this.showLoadingAndRefresh(true, false);
      }),
      CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => void this.onCompletionChange(completion)),
      CoreEvents.on(CoreCourseSyncProvider.AUTO_SYNCED, ({ courseId, warnings }) => {
        if (courseId !== course.id) return;
        void this.showLoadingAndRefresh(false, false);
        showFirst(warnings);
      }),
    );
  }

  private async onCompletionChange({ valueused }: CoreCourseModuleCompletionData): Promise<void> {
    if (valueused === false) { // nothing else depends on it
      if (this.course) await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(this.course.id));
      this.updateStoredCompletion?.();
      return;
    }
    await CoreUtils.ignoreErrors(this.invalidateData());
    await this.showLoadingAndRefresh(true, false);
  }

  private async loadData(refresh: boolean, sync: boolean): Promise<void> {
    if (!this.course) return;
    const { course: fresh } = await CoreUtils.ignoreErrors(CoreCourseHelper.getCourse(this.course.id)) ?? {};
    if (fresh) this.course = { ...fresh, displayname: fresh.displayname ?? this.course.displayname };

    const { course } = this;
    if (sync) {
      const name = course.displayname || course.fullname;
      showFirst((await CoreUtils.ignoreErrors(CoreCourseSync.syncCourse(course.id, name)))?.warnings);
    }
    try {
      await Promise.all([this.loadSections(course, refresh), this.loadFormatOptions(course)]);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.couldnotloadsectioncontent', true);
    }
  }

  private async loadSections(course: CoreCoursePageCourse, refresh: boolean): Promise<void> {
    const { sections, modulesHaveCompletion } = await loadPageSections(course, refresh);
    this.modulesHaveCompletion = modulesHaveCompletion;
    this.displayRefresher = CoreCourseFormatDelegate.displayRefresher(course, sections);
    this.sections = sections;
  }

  /** The lists of the user's courses leave them out. */
  private async loadFormatOptions(course: CoreCoursePageCourse): Promise<void> {
    if (!course.enablecompletion || course.courseformatoptions) return;
    Object.assign(course, await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', course.id)));
  }

  /** Loads everything again behind a spinner, and brings the user back to where they were. */
  private async showLoadingAndRefresh(sync = false, invalidate = true): Promise<void> {
    const scrollElement = await this.content?.getScrollElement();
    const scrollTop = scrollElement?.scrollTop ?? -1;
    this.updatingData = true;
    this.changeDetector.detectChanges();
    try {
      if (invalidate) await CoreUtils.ignoreErrors(this.invalidateData());
      await this.loadData(true, sync);
      await this.formatComponent?.doRefresh(undefined, undefined, true);
    } finally {
      this.updatingData = false;
      if (!this.isDestroyed) this.changeDetector.detectChanges();
      if (scrollElement && scrollTop > 0) await this.scrollBackTo(scrollTop, scrollElement);
    }
  }

  private async scrollBackTo(top: number, scrollElement: HTMLElement): Promise<void> {
    await CoreUtils.nextTick();
    if (!this.formatElement) return;
    scrollWhileSettling(this.formatElement.nativeElement, () => {
      // a list of all sections has begun anew
      if (scrollElement.scrollHeight - scrollElement.clientHeight < top && this.formatComponent?.canLoadMore) this.formatComponent.showMoreActivities();
      void this.content?.scrollToPoint(0, top, 0);
    });
  }

  private async invalidateData(): Promise<void> {
    const { course, sections } = this;
    if (!course) return;
    await Promise.all([
      CoreCourse.invalidateSections(course.id),
      CoreCourses.invalidateUserCourses(),
      CoreCourseFormatDelegate.invalidateData(course, sections ?? []),
      sections && CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(course.id),
    ]);
  }
}

function showFirst(warnings?: (string | CoreWSExternalWarning)[]): void {
  const [warning] = warnings ?? [];
  if (warning) void CoreDomUtils.showAlert(undefined, typeof warning === 'string' ? warning : warning.message);
}
