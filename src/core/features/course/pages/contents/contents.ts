import {
  type AfterViewInit, ChangeDetectorRef, Component, ElementRef, forwardRef, inject, type OnDestroy, type OnInit, ViewChild,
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

/** How long contents that are loaded again wait for a sync, in milliseconds. */
const SYNC_PATIENCE = 3000;

interface Place {
  /** How far down, in pixels. */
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
export class CoreCourseContentsPage implements OnInit, AfterViewInit, OnDestroy, CoreRefreshContext, CoreCourseContentsHost {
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
  private readonly loads = new CoreLoadsManager();
  private readonly updates = this.loads.onRefreshPage.subscribe(() => void this.updateContents());
  /** Tells when the page is shown again. */
  private readonly sizeObserver = new ResizeObserver(() => void this.scrollBack());
  private isDestroyed = false;
  /** Where the user is. The page can't be asked for it while another one covers it. */
  private place?: Place;
  /** Where to bring the user back to when all that is being loaded again has come. */
  private returnTo?: Place;
  /** Number of reloads that are going on. */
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
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    this.updateStoredCompletion = createCompletionUpdater(this.course.id, () => this.modulesHaveCompletion);
    void this.listenToCompletion(this.course);
    const sections = this.readSections(this.course, this.loads.startPageLoad(this, !this.isLookingForPlace));
    sections.catch(() => undefined); // it is told when the others are there
    const hasPlugins = await CoreSitePlugins.giveTimeToFetchPlugins(); // they may be on their way after a reload
    const loading = this.loadData(sections, false);
    if (!hasPlugins) {
      this.observers.push(CoreEvents.once(CoreEvents.SITE_PLUGINS_LOADED, () => {
        void loading.then(() => this.showPlugins());
      }));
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
      scrollElement.addEventListener('scroll', () => {
        this.place = { top: scrollElement.scrollTop, sectionId: this.formatComponent?.selectedSection?.id };
      }, { passive: true });
      // what the user did elsewhere may have had the contents loaded again: they are in place before the page slides in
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
      if (this.displayRefresher) await CoreUtils.ignoreErrors(this.formatComponent?.doRefresh(refresher) ?? Promise.resolve());
      await refresher?.complete();
    }
  }

  refreshContext(): Promise<void> {
    return this.showLoadingAndRefresh(true);
  }

  /** Adds what late plugins bring: pages of activities, and maybe the format of the course. */
  private async showPlugins(): Promise<void> {
    await Promise.all([CoreCourseFormatDelegate.whenHandlersUpdated(), CoreCourseModuleDelegate.whenHandlersUpdated()]);
    if (this.isDestroyed) return;
    if (CoreSitePlugins.sitePluginPromiseExists(`format_${this.course?.format}`)) {
      this.dataLoaded = false; // it is drawn anew
      this.changeDetector.detectChanges();
      this.dataLoaded = true;
    }
    await this.showLoadingAndRefresh(false, false);
  }

  private async listenToCompletion(course: CoreCoursePageCourse): Promise<void> {
    if (!await CoreCourseFormatDelegate.shouldRefreshWhenCompletionChanges(course) || this.isDestroyed) return;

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
    if (module) module.completiondata = completion; // the activity's page may have a record of its own
    if (valueused === false) { // nothing else depends on it
      if (this.course) await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(this.course.id));
      this.updateStoredCompletion?.();
      return;
    }
    await CoreUtils.ignoreErrors(this.invalidateData());
    await this.showLoadingAndRefresh(true, false);
  }

  /** Whether the user has been sent to a part of the course. It may be newer than what is stored. */
  private get isLookingForPlace(): boolean {
    return [this.sectionId, this.sectionNumber, this.blockInstanceId, this.moduleId].some((place) => place !== undefined);
  }

  private readSections({ id }: CoreCoursePageCourse, watcher: CoreLoadWatcher): Promise<CoreCourseSection[]> {
    const options = { excludeContents: true, readingStrategy: watcher.getReadingStrategy() };
    return watcher.watchRequest(CoreCourse.getSectionsObservable(id, options));
  }

  private async loadData(reading: Promise<CoreCourseSection[]>, refresh: boolean): Promise<void> {
    if (!this.course) return;
    const { course: fresh } = await CoreUtils.ignoreErrors(CoreCourseHelper.getCourse(this.course.id, undefined, !refresh)) ?? {};
    if (fresh) this.course = { ...fresh, displayname: fresh.displayname ?? this.course.displayname };

    const { course } = this;
    try {
      await Promise.all([reading.then((sections) => this.showSections(course, sections, refresh)), this.loadFormatOptions(course)]);
    } catch (error) {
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

  /** Puts what the site has now in the place of what is shown. Rows that stay do not move. */
  private async updateContents(): Promise<void> {
    const { course } = this;
    if (!course || this.isDestroyed) return;
    try {
      await this.showSections(course, await this.readSections(course, this.loads.startPageLoad(this, false)), false);
    } catch (error) {
      CoreLogger.getInstance('CoreCourseContentsPage').error('Error updating the contents', error); // what is shown is good enough
    }
  }

  /** What waits on the device is shown, too: on a bad line, the contents need not wait until it is sent. */
  private async waitForSync(course: CoreCoursePageCourse): Promise<void> {
    let isLate = false;
    const sync = this.syncCourse(course).then((isUpdated) => {
      if (isLate && isUpdated) void this.updateContents();
    });
    await Promise.race([sync, CoreUtils.wait(SYNC_PATIENCE)]);
    isLate = true;
  }

  /** Answers whether the site has got something, so that its contents may be others now. */
  private async syncCourse({ id, displayname, fullname }: CoreCoursePageCourse): Promise<boolean> {
    const result = await CoreUtils.ignoreErrors(CoreCourseSync.syncCourse(id, displayname || fullname));
    if (result?.warnings.length) void CoreDomUtils.showAlert(undefined, result.warnings[0].message);
    void CoreCourseSync.showSyncWarnings(id);
    return !!result?.updated;
  }

  private async showSections(course: CoreCoursePageCourse, answer: CoreCourseSection[], refresh: boolean): Promise<void> {
    const { sections, modulesHaveCompletion } = await loadPageSections(course, answer, refresh);
    this.modulesHaveCompletion = modulesHaveCompletion;
    this.displayRefresher = CoreCourseFormatDelegate.displayRefresher(course, sections);
    this.releaseSections();
    this.sections = sections;
    if (this.isDestroyed) this.releaseSections();
  }

  /** Ends what handlers do to keep their rows up to date. */
  private releaseSections(): void {
    CoreCourse.getSectionsModules(this.sections).forEach(({ handlerData }) => handlerData?.onDestroy?.());
  }

  /** The lists of the user's courses leave them out. */
  private async loadFormatOptions(course: CoreCoursePageCourse): Promise<void> {
    if (!course.enablecompletion || course.courseformatoptions) return;
    Object.assign(course, await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', course.id)));
  }

  /** Loads everything again behind a spinner, and brings the user back to where they were. */
  private async showLoadingAndRefresh(sync = false, invalidate = true): Promise<void> {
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

  /** Brings the user back to where they were, once the contents are there and the page is seen. */
  private async scrollBack(): Promise<void> {
    const scrollElement = await this.content?.getScrollElement();
    await CoreUtils.nextTick();
    const { returnTo, formatElement } = this;
    if (!returnTo || this.updatingData || !scrollElement?.clientHeight) return;

    this.returnTo = undefined;
    const { top, sectionId } = returnTo;
    if (!top || !formatElement || sectionId !== this.formatComponent?.selectedSection?.id) return;
    scrollWhileSettling(formatElement.nativeElement, () => void this.content?.scrollToPoint(0, top, 0));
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
