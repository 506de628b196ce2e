import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import type { StorageCourseModule, StorageCourseSection } from '../types';

/**
 * Measures and deletes what a course keeps on the device. Totals change by differences, as several things may go on at
 * once.
 */
export abstract class AddonStorageManagerCourseSizes {
  courseId = 0;
  title = '';
  sections: StorageCourseSection[] = [];
  /** In bytes. */
  totalSize = 0;
  calculatingSize = true;

  async deleteForCourse(event: Event): Promise<void> {
    event.stopPropagation();
    const modules = this.sections.flatMap((section) => section.modules).filter(({ totalSize }) => totalSize);
    if (await this.confirmDelete(this.title, modules)) await this.deleteModules(modules);
  }

  async deleteForSection(event: Event, section: StorageCourseSection): Promise<void> {
    event.stopPropagation();
    const modules = section.modules.filter(({ totalSize }) => totalSize);
    if (await this.confirmDelete(section.name, modules)) await this.deleteModules(modules);
  }

  async deleteForModule(event: Event, module: StorageCourseModule): Promise<void> {
    event.stopPropagation();
    if (module.totalSize && (await this.confirmDelete(module.name, [module]))) await this.deleteModules([module]);
  }

  /** Measures everything for the first time. */
  protected async initSizes(): Promise<void> {
    await this.updateModulesSizes(this.sections.flatMap((section) => section.modules));
    const isMeasured = this.sections.every(({ modules }) => modules.every(({ totalSize }) => totalSize !== undefined));
    if (isMeasured && !this.totalSize) await this.markCourseAsNotDownloaded();
  }

  protected async updateModulesSizes(modules: StorageCourseModule[]): Promise<void> {
    this.calculatingSize = true;
    await Promise.all(
      modules
        .filter((module) => !module.calculatingSize)
        .map(async (module) => {
          const section = this.sectionOf(module);
          module.calculatingSize = true;
          if (section) section.calculatingSize = true;
          try {
            // without an answer, the last known size stays
            const size = await CoreUtils.ignoreErrors(
              CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, this.courseId),
            );
            if (size !== undefined) this.setSize(module, size);
          } finally {
            module.calculatingSize = false;
            if (section) section.calculatingSize = section.modules.some(({ calculatingSize }) => calculatingSize);
          }
        }),
    );
    this.calculatingSize = this.sections.some(({ calculatingSize }) => calculatingSize);
  }

  protected abstract updateSectionsStatus(): Promise<void>;

  /**
   * Marks the course as not downloaded, unless it is being downloaded: then the download sets the status at its end.
   */
  private async markCourseAsNotDownloaded(): Promise<void> {
    if (CoreCourseHelper.getCourseDownloadPromise(this.courseId)) return;
    await CoreCourse.setCourseStatus(this.courseId, CoreConstants.NOT_DOWNLOADED);
  }

  private async confirmDelete(name: string, modules: StorageCourseModule[]): Promise<boolean> {
    // Nothing is deleted during a download. At its end, the activity would count as downloaded, though the deleted
    // files are missing.
    if (CoreNetwork.isOnline() && modules.some(({ downloadStatus }) => downloadStatus === CoreConstants.DOWNLOADING)) {
      void CoreDomUtils.showAlertTranslated(undefined, 'core.course.cannotdeletewhiledownloading');
      return false;
    }
    try {
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', { name });
      return true;
    } catch {
      // the user has changed their mind
      return false;
    }
  }

  private async deleteModules(modules: StorageCourseModule[]): Promise<void> {
    await CoreDomUtils.showOperationModals(
      'core.deleting',
      true,
      () =>
        CoreUtils.allPromises(
          modules.map(async (module) => {
            await CoreCourseHelper.removeModuleStoredData(module, this.courseId);
            this.setSize(module, 0);
          }),
        ),
      'core.errordeletefile',
    );
    // Only activities that could not be deleted are measured again. For some of the others, measuring would ask the
    // site, and store its answers again.
    await this.updateModulesSizes(modules.filter(({ totalSize }) => totalSize));
    if (!this.totalSize) await this.markCourseAsNotDownloaded();
    void this.updateSectionsStatus();
  }

  private setSize(module: StorageCourseModule, size: number): void {
    const change = size - (module.totalSize ?? 0);
    const section = this.sectionOf(module);
    module.totalSize = size;
    this.totalSize += change;
    if (section) section.totalSize += change;
  }

  private sectionOf(module: StorageCourseModule): StorageCourseSection | undefined {
    return this.sections.find(({ modules }) => modules.includes(module));
  }
}
