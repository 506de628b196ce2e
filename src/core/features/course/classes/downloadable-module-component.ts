import { Directive, Input, type OnDestroy } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreCourseHelper } from '../services/course-helper';
import { CoreCourseModulePrefetchDelegate } from '../services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '../types';
import { type CoreCourseResourceDownloadResult, downloadResource, getDownloadWarning } from './module-download';

/** Base of what shows one activity: knows how far its download is, and downloads it when its contents are needed. */
@Directive()
export abstract class CoreCourseDownloadableModuleComponent implements OnDestroy {
  @Input() module!: CoreCourseModuleData;
  /** Default: the course that the activity names. */
  @Input() courseId!: number;

  /** Name of the component that the files of the activity belong to. */
  component?: string;
  /** State of the download. Absent until `setStatusListener` has found it out. */
  currentStatus?: string;
  /** When the activity was downloaded last, in words. */
  downloadTimeReadable = '';
  /** HTML to be read before the activity, such as that some of its files are missing. */
  warning = '';

  protected siteId = CoreSites.getCurrentSiteId();
  protected isDestroyed = false;
  private statusObserver?: CoreEventObserver;

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.statusObserver?.off();
  }

  /** Whether the activity is on the device, be it an old version of it. */
  isPrefetched(): boolean {
    return this.currentStatus !== CoreConstants.NOT_DOWNLOADABLE && this.currentStatus !== CoreConstants.NOT_DOWNLOADED;
  }

  /** Told every new state, once `setStatusListener` was called. */
  protected showStatus?(status: string, previousStatus?: string): void;

  /** Finds out how far the download is, and follows it from now on. With `refresh`, the site is asked again what has changed. */
  protected async setStatusListener(refresh = false): Promise<void> {
    if (this.isDestroyed || (this.statusObserver && !refresh)) return;
    this.statusObserver ??= CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ component, componentId, status }) => {
      if (componentId === this.module.id && component === this.component) this.changeStatus(status, this.currentStatus);
    }, this.siteId);

    const { module, courseId } = this;
    if (refresh) await CoreUtils.ignoreErrors(CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(courseId));
    this.changeStatus(await CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId, undefined, refresh));
  }

  protected async getPackageLastDownloaded(): Promise<void> {
    const { downloadTimeReadable } = await CoreCourseHelper.getModulePackageLastDownloaded(this.module, this.component);
    this.downloadTimeReadable = CoreTextUtils.ucFirst(downloadTimeReadable);
  }

  /**
   * Makes sure that the contents of a resource are in its record, and if possible its files on the device.
   * Fails only when there are no contents to show.
   */
  protected async downloadResourceIfNeeded(refresh = false, contentsAlreadyLoaded = false): Promise<CoreCourseResourceDownloadResult> {
    await this.setStatusListener(refresh);
    return downloadResource(this.module, this.courseId, this.currentStatus, refresh, contentsAlreadyLoaded);
  }

  /** What to tell the user when a download has failed. */
  protected getErrorDownloadingSomeFilesMessage(error: unknown, multiLine = false): string {
    if (!multiLine) return getDownloadWarning({ failed: true, error });
    return CoreTextUtils.buildSeveralParagraphsMessage([Translate.instant('core.errordownloadingsomefiles'), error]);
  }

  protected showErrorDownloadingSomeFiles(error: unknown): void {
    void CoreDomUtils.showErrorModal(this.getErrorDownloadingSomeFilesMessage(error, true));
  }

  private changeStatus(status: string, previousStatus?: string): void {
    this.currentStatus = status;
    void this.getPackageLastDownloaded();
    this.showStatus?.(status, previousStatus);
  }
}
