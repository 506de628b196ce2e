/*
 * Lists the sections and activities of a course with the space they take, and downloads or deletes
 * them. Opening reads the route and loads the sections; only then are sizes measured and status
 * events followed, as both work on the loaded sections. Each kind of download ends with a new
 * measurement by the inherited code, which keeps the totals of activity, section and course in
 * step. The methods share the section and module objects and change them in place, so copies made
 * later would miss updates.
 */
import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreConstants } from '@/core/constants';
import { ALL_COURSES_CLEARED } from '@/core/features/course/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CoreCourseDownloadStatusInfo } from '@/core/features/course/services/course-helper/status-info';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseAnyCourse } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { AddonStorageManagerCourseSizes } from '../../classes/course-sizes';
import type { StorageCourseModule, StorageCourseSection } from '../../types';

/** What one course keeps on the device, to download and to delete. */
@Component({
  selector: 'page-addon-storagemanager-course-storage',
  templateUrl: './course-storage.html',
  styleUrl: './course-storage.scss',
  standalone: false,
})
export class AddonStorageManagerCourseStoragePage extends AddonStorageManagerCourseSizes implements OnInit, OnDestroy {
  readonly statuses = CoreConstants;
  isGuest = false;
  loaded = false;
  /** Whether the site allows to use it offline. */
  downloadEnabled = false;
  downloadCourseEnabled = false;
  /**
   * Holds until the real status is known. updateCourseStatus changes this same object in place,
   * and prefetchCourse hands it to the download helper, so it must not be replaced.
   */
  prefetchCourseData: CoreCourseDownloadStatusInfo = {
    icon: CoreConstants.ICON_LOADING,
    statusTranslatable: 'core.course.downloadcourse',
    status: '',
    loading: true,
  };

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  /**
   * Remembered at creation, so the listeners stay with this site. It has to stand above observers,
   * as fields are initialised in order and the first listener already uses it.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly observers = [CoreEvents.on(CoreEvents.SITE_UPDATED, () => void this.siteUpdated(), this.siteId)];
  /**
   * This flag and the next one tell that the listeners are in place, so an update of the site
   * doesn't register them twice.
   */
  private followsCourse = false;
  private followsModules = false;
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }
    const isSiteHome = this.courseId === CoreSites.getCurrentSiteHomeId();
    // An empty title falls back too, because of || instead of ??. Only the site home has a name of
    // its own here; another course without a title gets an empty one.
    this.title =
      CoreNavigator.getRouteParam('title') || (isSiteHome ? Translate.instant('core.sitehome.sitehome') : '');
    const initialSectionId = CoreNavigator.getRouteNumberParam('sectionId');
    const isGuest = CoreNavigator.getRouteBooleanParam('isGuest');
    this.readSite();
    try {
      // A parameter of false is an answer as well. The lookup happens only when the parameter is
      // missing.
      this.isGuest = isGuest ?? (await CoreCourseHelper.courseUsesGuestAccessInfo(this.courseId)).guestAccess;
      await this.loadSections(initialSectionId);
    } catch (error) {
      // The user may have left while the sections were loading; then there is neither a message
      // nor a step back.
      if (this.isDestroyed) return;
      this.showError(error, 'core.errorloadingcontent');
      await CoreNavigator.backFrom(this.route, this.destroyRef);
      return;
    }
    this.loaded = true;
    // The delay gives Angular time to render the loaded sections, as the expanded one can't be
    // scrolled to before it is in the document.
    setTimeout(
      () => void CoreDom.scrollToElement(this.element, '.core-course-storage-section-expanded', { addYAxis: -10 }),
    );
    await Promise.all([this.initSizes(), this.initCoursePrefetch(), this.initModulePrefetch()]);
  }

  ngOnDestroy(): void {
    // Work that is still waiting checks this flag: afterwards it registers no listeners, which
    // nobody would switch off, and shows no errors.
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
    this.sections.forEach(({ modules }) => modules.forEach(({ handlerData }) => handlerData?.onDestroy?.()));
  }

  toggleExpand(section: StorageCourseSection): void {
    section.expanded = !section.expanded;
  }

  async prefetchCourse(event: Event): Promise<void> {
    event.stopPropagation();
    try {
      const { sections, isGuest } = this;
      await CoreCourseHelper.confirmAndPrefetchCourse(this.prefetchCourseData, await this.getCourse(), {
        sections,
        isGuest,
      });
      await this.updateModulesSizes(sections.flatMap(({ modules }) => modules));
    } catch (error) {
      this.showError(error, 'core.course.errordownloadingcourse');
      // a part of the course may have been downloaded
      await this.updateModulesSizes(this.sections.flatMap(({ modules }) => modules));
    }
  }

  async prefecthSection(section: StorageCourseSection): Promise<void> {
    // Stays true until the new measurement is done. Meanwhile sectionStatusChanged doesn't take
    // the section for an interrupted download and start it again.
    section.isCalculating = true;
    try {
      await CoreCourseHelper.confirmDownloadSizeSection(this.courseId, section, this.sections);
      await CoreCourseHelper.prefetchSection(section, this.courseId, this.sections);
    } catch (error) {
      this.showError(error, 'core.course.errordownloadingsection');
    } finally {
      // Runs after a failure as well, since some activities may have been stored before it.
      await this.updateModulesSizes(section.modules);
      section.isCalculating = false;
    }
  }

  async prefetchModule(module: StorageCourseModule): Promise<void> {
    const { prefetchHandler } = module;
    // calculateModuleStatus sets the handler. An activity that has none can't be downloaded, and
    // the call ends without a message.
    if (!prefetchHandler) return;
    module.spinner = true;
    try {
      const size = await prefetchHandler.getDownloadSize(module, module.course, true);
      await CoreCourseHelper.prefetchModule(prefetchHandler, module, size, module.course);
      void this.updateSectionsStatus();
    } catch (error) {
      this.showError(error, 'core.errordownloading');
    } finally {
      module.spinner = false;
      await this.updateModulesSizes([module]);
    }
  }

  protected async updateSectionsStatus(): Promise<void> {
    if (this.downloadEnabled)
      await CoreCourseHelper.calculateSectionsStatus(this.sections, this.courseId, false, false);
  }

  /**
   * The two settings are independent: downloadCourseEnabled decides whether the status of the
   * whole course is followed, downloadEnabled the same for sections and activities.
   */
  private readSite(): void {
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
    this.downloadEnabled = !CoreSites.getRequiredCurrentSite().isOfflineDisabled();
  }

  private async siteUpdated(): Promise<void> {
    this.readSite();
    // Before loading has finished there are no sections to work on, and ngOnInit starts both parts
    // later with the values just read. Afterwards a part that is already followed returns at once,
    // so this matters when a feature has been switched on.
    if (this.loaded) await Promise.all([this.initCoursePrefetch(), this.initModulePrefetch()]);
  }

  private async loadSections(initialSectionId?: number): Promise<void> {
    const all = await CoreCourse.getSections(this.courseId, false, true);
    const visible = all.filter((section) => !CoreCourseHelper.isSectionStealth(section));
    const { sections } = await CoreCourseHelper.addHandlerDataForModules(visible, this.courseId);
    // The spreads create new objects, on which the page sets its sizes and flags. A section with 3
    // modules starts as calculating, one with 0 doesn't: updateModulesSizes clears the flag only
    // through a section's modules, so an empty section would keep it, and the whole page would
    // seem to be measuring without end.
    this.sections = sections.map((section) => ({
      ...section,
      totalSize: 0,
      calculatingSize: section.modules.length > 0,
      expanded: section.id === initialSectionId,
      modules: section.modules.map((module) => ({ ...module, calculatingSize: false })),
    }));
  }

  private async initCoursePrefetch(): Promise<void> {
    if (!this.downloadCourseEnabled || this.followsCourse || this.isDestroyed) return;
    this.followsCourse = true;
    // Listening starts before the status is read, so that no change between the two steps goes
    // unheard.
    this.observers.push(
      CoreEvents.on(
        CoreEvents.COURSE_STATUS_CHANGED,
        ({ courseId, status }) => {
          if (courseId === this.courseId || courseId === ALL_COURSES_CLEARED) this.updateCourseStatus(status);
        },
        this.siteId,
      ),
    );

    const status = await CoreCourse.getCourseStatus(this.courseId);
    this.updateCourseStatus(status);
    if (status !== CoreConstants.DOWNLOADING) return;

    // The download may have been started before this page was opened, so its failure is reported
    // here too.
    const download = CoreCourseHelper.getCourseDownloadPromise(this.courseId);
    if (download) download.catch((error) => this.showError(error, 'core.course.errordownloadingcourse'));
    // the app was closed during the download, which is not going on any more
    else await CoreCourse.setCoursePreviousStatus(this.courseId);
  }

  private updateCourseStatus(status: string): void {
    const { icon, statusTranslatable, loading } = CoreCourseHelper.getCoursePrefetchStatusInfo(status);
    Object.assign(this.prefetchCourseData, { status, icon, statusTranslatable, loading });
  }

  private async initModulePrefetch(): Promise<void> {
    if (!this.downloadEnabled || this.followsModules || this.isDestroyed) return;
    this.followsModules = true;
    this.observers.push(
      CoreEvents.on(
        CoreEvents.SECTION_STATUS_CHANGED,
        ({ courseId, sectionId }) => {
          if (courseId === this.courseId) void this.sectionStatusChanged(sectionId);
        },
        this.siteId,
      ),
      CoreEvents.on(
        CoreEvents.PACKAGE_STATUS_CHANGED,
        ({ component, componentId, status }) => {
          // The id in the event may be a string, hence Number: '12' matches the module 12. The
          // component has to agree as well, as an id alone could belong to something else. A
          // module whose handler isn't set yet matches nothing and gets its status from
          // calculateModuleStatus.
          const module = this.sections
            .flatMap(({ modules }) => modules)
            .find(({ id, prefetchHandler }) => id === Number(componentId) && prefetchHandler?.component === component);
          if (module)
            this.updateModuleStatus(module, CoreCourseModulePrefetchDelegate.determineModuleStatus(module, status));
        },
        this.siteId,
      ),
    );
    void this.updateSectionsStatus();
    // Only an explicit false leaves an activity out; an undefined showDownloadButton counts as
    // yes.
    const modules = this.sections
      .flatMap((section) => section.modules)
      .filter(({ handlerData }) => handlerData && handlerData.showDownloadButton !== false);
    await Promise.all(modules.map((module) => this.calculateModuleStatus(module)));
  }

  private async sectionStatusChanged(sectionId: number): Promise<void> {
    const section = this.sections.find(({ id }) => id === sectionId);
    // A section whose download is running is left alone here.
    if (!this.downloadEnabled || !section || this.isBeingDownloaded(section)) return;
    // A download may begin during this wait, which is why isBeingDownloaded is asked a second time
    // below.
    await CoreCourseHelper.calculateSectionStatus(section, this.courseId, false);
    // the app was closed during the section's download, which is started again
    if (section.isDownloading && !section.isCalculating && !this.isBeingDownloaded(section))
      await this.prefecthSection(section);
  }

  private isBeingDownloaded(section: StorageCourseSection): boolean {
    return CoreCourseModulePrefetchDelegate.isBeingDownloaded(CoreCourseHelper.getSectionDownloadId(section));
  }

  private async calculateModuleStatus(module: StorageCourseModule): Promise<void> {
    // The spinner turns until updateModuleStatus receives a status.
    module.spinner = true;
    module.prefetchHandler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    this.updateModuleStatus(module, await CoreCourseModulePrefetchDelegate.getModuleStatus(module, this.courseId));
  }

  private updateModuleStatus(module: StorageCourseModule, status: string): void {
    // An empty status carries no news, so the last known downloadStatus stays.
    if (!status) return;
    module.spinner = false;
    module.downloadStatus = status;
    module.handlerData?.updateStatus?.(status);
  }

  private async getCourse(): Promise<CoreCourseAnyCourse> {
    const id = this.courseId;
    // Each source is asked only when the one before has failed, as the course need not be among
    // the user's own. If the last one fails too, its error reaches prefetchCourse, which shows it.
    return CoreCourses.getUserCourse(id, true)
      .catch(() => CoreCourses.getCourse(id))
      .catch(() => CoreCourses.getCourseByField('id', id));
  }

  private showError(error: unknown, defaultText: string): void {
    // Downloads go on after the page is closed, and their errors would otherwise appear over
    // whatever the user is doing then.
    if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, defaultText, true);
  }
}
