/*
 * Shows the details of one activity in a modal: its icon, description, grades, course, and the
 * state and size of its download. At the start it settles which parts are shown, then loads their
 * data side by side, and from then on follows events about the network and the activity's files.
 * Downloading and deleting happen here, and both end by reading the package status again, which is
 * what sets the flags for the buttons. Refreshing and synchronising are only reported to the
 * opener as the result of the modal. Work that is still running when the panel goes away checks a
 * flag before it shows an error.
 */
import { Component, Input, type OnDestroy, type OnInit } from '@angular/core';
import type { Subscription } from 'rxjs';
import { CoreConstants } from '@/core/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import type { CoreGradesDisplayRow } from '@/core/features/grades/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ModalController, Zone } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '../../services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '../../types';

/** What the user has chosen in the summary. The page that has opened it does the work. */
export interface CoreCourseModuleSummaryResult {
  action: 'refresh' | 'sync';
}

/** Which parts of the summary are shown. Parts that are not set to false are. */
export interface CoreCourseModuleSummaryDisplayOptions {
  displayOpenInBrowser?: boolean;
  displayDescription?: boolean;
  displayRefresh?: boolean;
  displayPrefetch?: boolean;
  displaySize?: boolean;
  displayBlog?: boolean;
  displayGrades?: boolean;
}

const ALL_DISPLAYED: Required<CoreCourseModuleSummaryDisplayOptions> = {
  displayOpenInBrowser: true,
  displayDescription: true,
  displayRefresh: true,
  displayPrefetch: true,
  displaySize: true,
  displayBlog: true,
  displayGrades: true,
};

/** The details of a grade, besides the grade itself. */
const GRADE_DETAILS = [
  'weight',
  'range',
  'percentage',
  'lettergrade',
  'rank',
  'average',
  'feedback',
  'contributiontocoursetotal',
] as const satisfies (keyof CoreGradesDisplayRow)[];

/** Time after the last change of the files until their size is computed again, in milliseconds. */
const SIZE_DELAY = 1000;

/** A panel with everything that is known about an activity. */
@Component({
  selector: 'core-course-module-summary',
  templateUrl: './module-summary.html',
  styleUrl: './module-summary.scss',
  standalone: false,
})
export class CoreCourseModuleSummaryComponent implements OnInit, OnDestroy {
  @Input() module?: CoreCourseModuleData;
  /** Id of the course; that of the activity's record by default. */
  @Input() courseId = 0;
  /**
   * Grades and blog entries are looked up by this id, while files and status go by the record in
   * module, so whoever opens the panel has to give both for the same activity.
   */
  @Input() moduleId = 0;
  /** The component to which the activity's files belong. Without it, the size isn't updated when files change. */
  @Input() component = '';
  @Input() description = '';
  /** Whether changes wait to be sent to the site. */
  @Input() hasOffline = false;
  @Input() displayOptions: CoreCourseModuleSummaryDisplayOptions = {};

  /**
   * Becomes true when the first load has ended, even if it failed.
   */
  loaded = false;
  isOnline = CoreNetwork.isOnline();
  moduleNameTranslated = '';
  modicon = '';
  blog = false;
  course?: CoreCoursePageCourse;
  grades?: CoreGradesDisplayRow[];
  readonly gradeDetails = GRADE_DETAILS;

  canPrefetch = false;
  /** Whether the activity is being downloaded. */
  prefetchLoading = false;
  /** Whether it is downloaded, so that there is nothing to download. */
  prefetchDisabled = false;
  downloadTimeReadable = '';
  /** The size of the stored data on the device, in bytes. */
  size?: number;
  removeFilesLoading = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly networkSubscription: Subscription;
  /**
   * Stays empty if no component was given, as file events can't be matched to the activity then.
   */
  private readonly observers: CoreEventObserver[] = [];
  /**
   * Asked after waiting, since a promise or a delayed call can outlive the panel.
   */
  private isDestroyed = false;

  constructor() {
    // The event may come from outside Angular's zone, where the new value would not be drawn until
    // something else caused a check.
    this.networkSubscription = CoreNetwork.onChange().subscribe(() =>
      Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
    );
  }

  /**
   * The order counts: options and course id are settled first, because the loading started below
   * reads both from the fields.
   */
  ngOnInit(): void {
    const { module, component } = this;
    if (!module) {
      void this.closeModal();
      return;
    }

    const options = { ...ALL_DISPLAYED, ...this.displayOptions };
    // The last argument is the answer for activities that don't say whether they support the
    // feature, so those keep the part.
    const supports = (feature: string): boolean =>
      CoreCourseModuleDelegate.supportsFeature(module.modname, feature, true);
    // A part that is already off stays off without asking; one that is on stays on only if the
    // activity supports it.
    options.displayGrades &&= supports(CoreConstants.FEATURE_GRADE_HAS_GRADE);
    options.displayDescription &&= supports(CoreConstants.FEATURE_SHOW_DESCRIPTION);
    this.displayOptions = options;

    // 0 means that no id was given: with courseId 0 and a record of course 5, the panel uses 5.
    this.courseId ||= module.course;
    this.moduleNameTranslated = CoreCourse.translateModuleName(module.modname, module.modplural);
    void this.fetchContent(module);
    if (component) this.followFiles(module, component);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.networkSubscription.unsubscribe();
    this.observers.forEach((observer) => observer.off());
  }

  /** Whether a detail of a grade has a value that is worth showing. */
  hasValue(value?: string): boolean {
    // "78.00" and "0" count as values; "-", an empty text and undefined don't.
    return !!value && value !== '-';
  }

  toggleGrade(grade: CoreGradesDisplayRow): void {
    grade.expanded = !grade.expanded;
  }

  /**
   * Does nothing until the course has been loaded, or if loading it failed.
   */
  openCourse(): void {
    if (!this.course) return;
    void CoreCourse.openCourse(this.course, {
      replace: true,
      animationDirection: 'back',
      params: { module: this.module, openModule: false },
    });
  }

  gotoBlog(): void {
    void CoreNavigator.navigateToSitePath('blog', { params: { cmId: this.moduleId } });
  }

  /**
   * Asks for consent to the size, downloads, and then reads the status anew. The flag is raised
   * before the first await, so that removeFiles refuses to work from the very start, even while
   * the user is still being asked.
   */
  async prefetch(): Promise<void> {
    const { module, courseId } = this;
    if (!module) return;
    this.prefetchLoading = true;
    try {
      await CoreDomUtils.confirmDownloadSize(
        await CoreCourseModulePrefetchDelegate.getModuleDownloadSize(module, courseId, true),
      );
      await CoreCourseModulePrefetchDelegate.prefetchModule(module, courseId, true);
      await this.getPackageStatus(module, true);
    } catch (error) {
      // A refused confirmation ends up here as well. The status isn't read in that case, so the
      // flag has to be lowered by hand.
      this.prefetchLoading = false;
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  }

  /** Asks the user, and deletes the stored data of the activity. */
  async removeFiles(): Promise<void> {
    const { module } = this;
    if (!module) return;
    if (this.prefetchLoading) {
      void CoreDomUtils.showAlertTranslated(undefined, 'core.course.cannotdeletewhiledownloading');
      return;
    }

    try {
      // If the user declines, this rejects and nothing is deleted.
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', { name: module.name });
      this.removeFilesLoading = true;
      await CoreCourseHelper.removeModuleStoredData(module, this.courseId);
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModal(error);
    }
    this.removeFilesLoading = false;
    // Has to be cleared before the status is read, because getPackageStatus only takes sizes above
    // 0. After a deletion it finds 0 and the field stays undefined; after a refusal, 700 bytes are
    // found again and shown as before.
    this.size = undefined;
    await CoreUtils.ignoreErrors(this.getPackageStatus(module)); // if this fails, the size isn't shown
  }

  async refresh(): Promise<void> {
    await this.closeModal({ action: 'refresh' });
  }

  async sync(): Promise<void> {
    await this.closeModal({ action: 'sync' });
  }

  /**
   * Without a result, the opener learns only that the panel was closed.
   */
  async closeModal(result?: CoreCourseModuleSummaryResult): Promise<void> {
    await ModalController.dismiss(result);
  }

  /**
   * Runs once, from ngOnInit. An error while loading the blog service skips the four loads below
   * and goes straight to the message.
   */
  private async fetchContent(module: CoreCourseModuleData): Promise<void> {
    try {
      // Imported on demand, so the blog's code isn't needed before a summary is opened.
      const { AddonBlog } = await import('@/addons/blog/services/blog');
      this.blog = await AddonBlog.isPluginEnabled();
      await CoreUtils.allPromises([
        this.loadModIcon(module),
        this.getPackageStatus(module),
        this.fetchGrades(),
        this.fetchCourse(),
      ]);
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModal(error);
    }
    this.loaded = true;
  }

  private async loadModIcon(module: CoreCourseModuleData): Promise<void> {
    this.modicon = await CoreCourseModuleDelegate.getModuleIconSrc(module.modname, module.modicon, module);
  }

  private async fetchGrades(): Promise<void> {
    if (!this.displayOptions.displayGrades) return;
    // Grades that can't be read are left out and don't count as an error of the whole panel.
    this.grades = await CoreUtils.ignoreErrors(CoreGradesHelper.getModuleGrades(this.courseId, this.moduleId));
  }

  private async fetchCourse(): Promise<void> {
    const { courseId } = this;
    // Tries the user's own courses first. If that fails or finds nothing, the general lookup is
    // used, and its error does reach fetchContent.
    this.course =
      (await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, true))) ??
      (await CoreCourses.getCourse(courseId));
  }

  /**
   * Translates the stored status into the flags of the buttons. For example, DOWNLOADED gives
   * prefetchLoading false and prefetchDisabled true, while DOWNLOADING gives the opposite.
   */
  private async getPackageStatus(module: CoreCourseModuleData, refresh = false): Promise<void> {
    const { status, size, downloadTime, downloadTimeReadable } = await CoreCourseHelper.getModulePrefetchInfo(
      module,
      this.courseId,
      refresh,
      this.component,
    );
    this.canPrefetch = status !== CoreConstants.NOT_DOWNLOADABLE;
    // A time of 0 means there is no download to date, so the text is empty.
    this.downloadTimeReadable = this.canPrefetch && downloadTime > 0 ? CoreTextUtils.ucFirst(downloadTimeReadable) : '';
    if (this.canPrefetch) {
      this.prefetchLoading = status === CoreConstants.DOWNLOADING;
      this.prefetchDisabled = status === CoreConstants.DOWNLOADED;
    }
    if (size > 0) this.size = size;
  }

  /**
   * Keeps status and size up to date while the panel is open, also for downloads that were started
   * elsewhere.
   */
  private followFiles(module: CoreCourseModuleData, component: string): void {
    const isThis = (event: { component?: string; componentId?: string | number }): boolean =>
      event.component === component && event.componentId === module.id;
    // Many files can change in quick succession, so the size is computed once they have settled:
    // events at 0, 400 and 900 ms lead to one computation at 1900 ms.
    const updateSize = CoreUtils.debounce(async () => {
      // Removing the observers doesn't stop a delay that has already begun.
      if (this.isDestroyed) return;
      const size = await CoreUtils.ignoreErrors(
        CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, this.courseId),
      );
      if (size) this.size = size;
    }, SIZE_DELAY);

    // Kept in the list so that ngOnDestroy can switch them off; otherwise they would hold on to
    // the closed panel.
    this.observers.push(
      CoreEvents.on(
        CoreEvents.PACKAGE_STATUS_CHANGED,
        (event) => {
          if (isThis(event)) void CoreUtils.ignoreErrors(this.getPackageStatus(module));
        },
        this.siteId,
      ),
      CoreEvents.on(
        CoreEvents.COMPONENT_FILE_ACTION,
        (event) => {
          // Other file events, which neither add nor remove a file, don't start the delay.
          if (isThis(event) && CoreFilepool.isFileEventDownloadedOrDeleted(event)) updateSize();
        },
        this.siteId,
      ),
    );
  }
}
