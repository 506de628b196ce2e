import {
  type AfterViewInit,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  forwardRef,
  inject,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreLoadsManager, type CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CORE_REFRESH_CONTEXT, type CoreRefreshContext } from '@/core/classes/refresh-context';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CORE_COURSE_CONTENTS_HOST, type CoreCourseContentsHost } from '../../classes/contents-host';
import { type CoreCoursePageCourse, getPageCourse } from '../../classes/page-course';
import { CoreCourseFormatComponent } from '../../components/course-format/course-format';
import { CoreCourse } from '../../services/course';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '../../services/course-module-prefetch-delegate';
import { CoreCourseSync, CoreCourseSyncProvider } from '../../services/course-sync';
import type { CoreCourseModuleCompletionData, CoreCourseSection, CoreCourseSectionWithStatus } from '../../types';
import { loadNextActivities } from './next-activities';
import { createCompletionUpdater, loadPageSections } from './sections';

/** How long the page waits for a sync before it shows the contents again, in milliseconds. */
const SYNC_PATIENCE = 3000;

interface Place {
  /** The scroll position in pixels. */
  top: number;
  sectionId?: number;
}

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
export class CoreCourseContentsPage
  implements OnInit, AfterViewInit, OnDestroy, CoreRefreshContext, CoreCourseContentsHost
{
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
  private readonly destroyRef = inject(DestroyRef);
  private readonly changeDetector = inject(ChangeDetectorRef);
  /** Whether the site sends the completion of the activities together with the sections. */
  private modulesHaveCompletion = false;
  private updateStoredCompletion?: () => void;
  private readonly observers: CoreEventObserver[] = [];
  private readonly loads = new CoreLoadsManager();
  private readonly updates = this.loads.onRefreshPage.subscribe(() => void this.updateContents());
  /** Notices when the page is shown again, as its size then changes from 0. */
  private readonly sizeObserver = new ResizeObserver(() => void this.scrollBack());
  private isDestroyed = false;
  /**
   * The scroll position and the section. They are remembered, as they can't be read while another page covers this one.
   */
  private place?: Place;
  /** The place to which the page scrolls when it has loaded everything again. */
  private returnTo?: Place;
  /** The number of reloads that are running. */
  private refreshes = 0;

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
      // the user has left the page already
      if (this.isDestroyed) return;
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }

    this.updateStoredCompletion = createCompletionUpdater(this.course.id, () => this.modulesHaveCompletion);
    void this.listenToCompletion(this.course);
    const sections = this.readSections(this.course, this.loads.startPageLoad(this, !this.isLookingForPlace));
    // the error is shown when the sections are awaited below
    sections.catch(() => undefined);
    // after a reload of the app, the plugins may still be loading
    const hasPlugins = await CoreSitePlugins.giveTimeToFetchPlugins();
    const loading = this.loadData(sections, false);
    if (!hasPlugins) {
      this.observers.push(
        CoreEvents.once(CoreEvents.SITE_PLUGINS_LOADED, () => {
          void loading.then(() => this.showPlugins());
        }),
      );
    }
    await loading;
    this.dataLoaded = true;
    void loadNextActivities(this.course, this.sections ?? [], () => this.isDestroyed);
    if (await this.syncCourse(this.course)) await this.updateContents();
  }

  async ngAfterViewInit(): Promise<void> {
    const scrollElement = await this.content?.getScrollElement();
    if (!scrollElement || this.isDestroyed) return;
    Zone.runOutsideAngular(() => {
      scrollElement.addEventListener(
        'scroll',
        () => {
          this.place = { top: scrollElement.scrollTop, sectionId: this.formatComponent?.selectedSection?.id };
        },
        { passive: true },
      );
      // When the user has changed something on another page, the contents were loaded again. The page scrolls back as
      // soon as it has a size, which is before it slides in.
      this.sizeObserver.observe(scrollElement);
    });
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.releaseSections();
    this.sizeObserver.disconnect();
    this.updates.unsubscribe();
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
      await this.reloadData(true);
    } finally {
      if (this.displayRefresher)
        await CoreUtils.ignoreErrors(this.formatComponent?.doRefresh(refresher) ?? Promise.resolve());
      await refresher?.complete();
    }
  }

  refreshContext(): Promise<void> {
    return this.showLoadingAndRefresh(true);
  }

  /**
   * Shows what plugins have added that were loaded after the page: types of activities, and maybe the format of the
   * course.
   */
  private async showPlugins(): Promise<void> {
    await Promise.all([CoreCourseFormatDelegate.whenHandlersUpdated(), CoreCourseModuleDelegate.whenHandlersUpdated()]);
    if (this.isDestroyed) return;
    if (CoreSitePlugins.sitePluginPromiseExists(`format_${this.course?.format}`)) {
      // removed for a moment, so that it is created again with the component of the plugin
      this.dataLoaded = false;
      this.changeDetector.detectChanges();
      this.dataLoaded = true;
    }
    await this.showLoadingAndRefresh(false, false);
  }

  private async listenToCompletion(course: CoreCoursePageCourse): Promise<void> {
    if (!(await CoreCourseFormatDelegate.shouldRefreshWhenCompletionChanges(course)) || this.isDestroyed) return;

    this.observers.push(
      CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, ({ courseId }) => {
        if (courseId === course.id) void this.showLoadingAndRefresh(true, false);
      }),
      CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => void this.onCompletionChange(completion)),
      CoreEvents.on(CoreCourseSyncProvider.AUTO_SYNCED, ({ courseId }) => {
        if (courseId === course.id) void this.showLoadingAndRefresh(false, false);
      }),
    );
  }

  private async onCompletionChange(completion: CoreCourseModuleCompletionData): Promise<void> {
    const { valueused, cmid } = completion;
    const module = CoreCourse.getSectionsModules(this.sections).find(({ id }) => id === cmid);
    // the page of the activity may have its own copy of the record
    if (module) module.completiondata = completion;
    // the availability of other activities doesn't depend on this one
    if (valueused === false) {
      if (this.course) await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(this.course.id));
      this.updateStoredCompletion?.();
      return;
    }
    await CoreUtils.ignoreErrors(this.invalidateData());
    await this.showLoadingAndRefresh(true, false);
  }

  /**
   * Whether the page was opened for a certain section or activity. Then it asks the site first, as these may be newer
   * than the stored data.
   */
  private get isLookingForPlace(): boolean {
    return [this.sectionId, this.sectionNumber, this.blockInstanceId, this.moduleId].some(
      (place) => place !== undefined,
    );
  }

  private readSections({ id }: CoreCoursePageCourse, watcher: CoreLoadWatcher): Promise<CoreCourseSection[]> {
    const options = { excludeContents: true, readingStrategy: watcher.getReadingStrategy() };
    return watcher.watchRequest(CoreCourse.getSectionsObservable(id, options));
  }

  private async loadData(reading: Promise<CoreCourseSection[]>, refresh: boolean): Promise<void> {
    if (!this.course) return;
    const { course: fresh } =
      (await CoreUtils.ignoreErrors(CoreCourseHelper.getCourse(this.course.id, undefined, !refresh))) ?? {};
    if (fresh) this.course = { ...fresh, displayname: fresh.displayname ?? this.course.displayname };

    const { course } = this;
    try {
      await Promise.all([
        reading.then((sections) => this.showSections(course, sections, refresh)),
        this.loadFormatOptions(course),
      ]);
    } catch (error) {
      if (!this.isDestroyed)
        void CoreDomUtils.showErrorModalDefault(error, 'core.course.couldnotloadsectioncontent', true);
    }
  }

  private async reloadData(sync: boolean): Promise<void> {
    const { course } = this;
    if (!course) return;
    if (sync) await this.waitForSync(course);
    else void CoreCourseSync.showSyncWarnings(course.id);
    await this.loadData(this.readSections(course, this.loads.startPageLoad(this, false)), true);
  }

  /** Shows the contents as the site has them now. Rows that still exist stay in the page. */
  private async updateContents(): Promise<void> {
    const { course } = this;
    if (!course || this.isDestroyed) return;
    try {
      await this.showSections(course, await this.readSections(course, this.loads.startPageLoad(this, false)), false);
    } catch (error) {
      // the contents that are shown stay
      CoreLogger.getInstance('CoreCourseContentsPage').error('Error updating the contents', error);
    }
  }

  /**
   * Waits for a sync, but not for long: changes that wait on the device are shown in any case, and on a bad line,
   * sending them takes a while.
   */
  private async waitForSync(course: CoreCoursePageCourse): Promise<void> {
    let isLate = false;
    const sync = this.syncCourse(course).then((isUpdated) => {
      if (isLate && isUpdated) void this.updateContents();
    });
    await Promise.race([sync, CoreUtils.wait(SYNC_PATIENCE)]);
    isLate = true;
  }

  /** Answers whether something was sent, so that the contents of the course may have changed. */
  private async syncCourse({ id, displayname, fullname }: CoreCoursePageCourse): Promise<boolean> {
    const result = await CoreUtils.ignoreErrors(CoreCourseSync.syncCourse(id, displayname || fullname));
    if (result?.warnings.length) void CoreDomUtils.showAlert(undefined, result.warnings[0].message);
    void CoreCourseSync.showSyncWarnings(id);
    return !!result?.updated;
  }

  private async showSections(
    course: CoreCoursePageCourse,
    answer: CoreCourseSection[],
    refresh: boolean,
  ): Promise<void> {
    const { sections, modulesHaveCompletion } = await loadPageSections(course, answer, refresh);
    this.modulesHaveCompletion = modulesHaveCompletion;
    this.displayRefresher = CoreCourseFormatDelegate.displayRefresher(course, sections);
    this.releaseSections();
    this.sections = sections;
    if (this.isDestroyed) this.releaseSections();
  }

  /** Tells the handlers of the activities that their data are not shown any more, so that they stop updating them. */
  private releaseSections(): void {
    CoreCourse.getSectionsModules(this.sections).forEach(({ handlerData }) => handlerData?.onDestroy?.());
  }

  /**
   * Reads the options of the course's format, which are missing when the course comes from a list of the user's
   * courses.
   */
  private async loadFormatOptions(course: CoreCoursePageCourse): Promise<void> {
    if (!course.enablecompletion || course.courseformatoptions) return;
    Object.assign(course, await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', course.id)));
  }

  /** Loads everything again while a spinner is shown, and then scrolls back to the same place. */
  private async showLoadingAndRefresh(sync = false, invalidate = true): Promise<void> {
    if (this.isDestroyed) return;
    this.returnTo ??= this.place;
    this.refreshes++;
    this.updatingData = true;
    this.changeDetector.detectChanges();
    try {
      if (invalidate) await CoreUtils.ignoreErrors(this.invalidateData());
      await this.reloadData(sync);
      await this.formatComponent?.doRefresh(undefined, undefined, true);
    } finally {
      this.updatingData = --this.refreshes > 0;
      if (!this.isDestroyed) this.changeDetector.detectChanges();
      await this.scrollBack();
    }
  }

  /** Scrolls back to the remembered place, as soon as the contents are loaded and the page is visible. */
  private async scrollBack(): Promise<void> {
    const scrollElement = await this.content?.getScrollElement();
    await CoreUtils.nextTick();
    const { returnTo, formatElement } = this;
    if (!returnTo || this.updatingData || !scrollElement?.clientHeight) return;

    this.returnTo = undefined;
    const { top, sectionId } = returnTo;
    if (!top || !formatElement || sectionId !== this.formatComponent?.selectedSection?.id) return;
    scrollWhileSettling(formatElement.nativeElement, () => this.content?.scrollToPoint(0, top, 0));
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
