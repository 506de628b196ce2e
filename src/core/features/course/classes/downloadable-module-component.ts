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

/**
 * Base of the components that show an activity. It knows the status of the activity's download, and downloads it when
 * its contents are needed.
 */
@Directive()
export abstract class CoreCourseDownloadableModuleComponent implements OnDestroy {
  @Input() module!: CoreCourseModuleData;
  /** Id of the course; that of the activity's record by default. */
  @Input() courseId!: number;

  /** The component to which the files of the activity belong. */
  component?: string;
  /** The status of the download. Undefined until `setStatusListener` has found it out. */
  currentStatus?: string;
  /** The time of the last download, as text. */
  downloadTimeReadable = '';
  /** HTML that is shown above the activity, for example that some of its files are missing. */
  warning = '';

  protected siteId = CoreSites.getCurrentSiteId();
  protected isDestroyed = false;
  private statusObserver?: CoreEventObserver;

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.statusObserver?.off();
  }

  /** Whether the activity is downloaded, even if the download is outdated. */
  isPrefetched(): boolean {
    return this.currentStatus !== CoreConstants.NOT_DOWNLOADABLE && this.currentStatus !== CoreConstants.NOT_DOWNLOADED;
  }

  /** Called with each new status after `setStatusListener` was called. */
  protected showStatus?(status: string, previousStatus?: string): void;

  /**
   * Finds out the status of the download, and watches it from then on. With `refresh`, the site is asked again for
   * changes.
   */
  protected async setStatusListener(refresh = false): Promise<void> {
    if (this.isDestroyed || (this.statusObserver && !refresh)) return;
    this.statusObserver ??= CoreEvents.on(
      CoreEvents.PACKAGE_STATUS_CHANGED,
      ({ component, componentId, status }) => {
        if (componentId === this.module.id && component === this.component)
          this.changeStatus(status, this.currentStatus);
      },
      this.siteId,
    );

    const { module, courseId } = this;
    if (refresh) await CoreUtils.ignoreErrors(CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(courseId));
    this.changeStatus(await CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId, undefined, refresh));
  }

  protected async getPackageLastDownloaded(): Promise<void> {
    const { downloadTimeReadable } = await CoreCourseHelper.getModulePackageLastDownloaded(this.module, this.component);
    this.downloadTimeReadable = CoreTextUtils.ucFirst(downloadTimeReadable);
  }

  /**
   * Makes sure that the record of a resource has its contents, and that its files are downloaded if possible. Only
   * fails when there are no contents that could be shown.
   */
  protected async downloadResourceIfNeeded(
    refresh = false,
    contentsAlreadyLoaded = false,
  ): Promise<CoreCourseResourceDownloadResult> {
    await this.setStatusListener(refresh);
    return downloadResource(this.module, this.courseId, this.currentStatus, refresh, contentsAlreadyLoaded);
  }

  /** The message for the user after a failed download. */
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
