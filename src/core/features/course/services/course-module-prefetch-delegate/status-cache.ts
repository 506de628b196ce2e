import { CoreCache } from '@/core/classes/cache';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreFilepoolFileAction } from '@/core/services/filepool/types';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';

/** The values that are kept for an activity. */
interface ModuleValues {
  status: string;
  downloadable: boolean;
  downloadSize: CoreFileSizeSum;
  downloadedSize: number;
  courseId: number;
  sectionId: number;
}

/** Keeps computed values about the activities of the current site in memory, as pages ask for them often. */
export class CoreCourseStatusCache {
  private readonly values = new CoreCache();

  /** Updates the values when files are downloaded or deleted. */
  followEvents(): void {
    // On the same site, other accounts have activities with the same ids.
    const isCurrent = (siteId: string): boolean => siteId === CoreSites.getCurrentSiteId();

    CoreEvents.on(CoreEvents.LOGOUT, () => this.clear());
    CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ status, component, componentId, siteId }) => {
      if (isCurrent(siteId)) this.updateStatus(status, component, componentId);
    });
    CoreEvents.on(CoreEvents.COMPONENT_FILE_ACTION, ({ action, success, component, componentId, siteId }) => {
      const changesFiles =
        action === CoreFilepoolFileAction.DELETED || (action === CoreFilepoolFileAction.DOWNLOAD && success);
      if (changesFiles && isCurrent(siteId)) this.invalidate(component, componentId);
    });
  }

  /** @param ignoreInvalidate Whether a value may be outdated. */
  get<Name extends keyof ModuleValues>(
    component: string,
    componentId: number,
    name: Name,
    ignoreInvalidate?: boolean,
  ): ModuleValues[Name] | undefined {
    return this.values.getValue<ModuleValues[Name]>(
      CoreFilepool.getPackageId(component, componentId),
      name,
      ignoreInvalidate,
    );
  }

  /**
   * @param siteId The site for which the value was computed. If it isn't the current one any more, the value is
   * dropped.
   */
  set<Name extends keyof ModuleValues>(
    siteId: string,
    component: string,
    componentId: number,
    name: Name,
    value: ModuleValues[Name],
  ): void {
    if (siteId === CoreSites.getCurrentSiteId())
      this.values.setValue(CoreFilepool.getPackageId(component, componentId), name, value);
  }

  invalidate(component: string, componentId?: string | number): void {
    this.values.invalidate(CoreFilepool.getPackageId(component, componentId));
  }

  clear(): void {
    this.values.clear();
  }

  storeCourseAndSection(packageId: string, courseId?: number, sectionId?: number): void {
    if (courseId) this.values.setValue(packageId, 'courseId', courseId);
    if (sectionId && sectionId > 0) this.values.setValue(packageId, 'sectionId', sectionId);
  }

  /**
   * Stores the status of an activity. If it has changed, the pages are told that the status of the activity's section
   * may have changed, too.
   */
  updateStatus(
    status: string,
    component: string,
    componentId?: string | number,
    courseId?: number,
    sectionId?: number,
  ): void {
    const packageId = CoreFilepool.getPackageId(component, componentId);
    const known = this.values.getValue<string>(packageId, 'status', true);
    this.storeCourseAndSection(packageId, courseId, sectionId);

    if (known !== undefined && known !== status) {
      const [course, section] = ['courseId', 'sectionId'].map((name) =>
        this.values.getValue<number>(packageId, name, true),
      );
      // the size and the other values may also have changed
      this.values.invalidate(packageId);
      this.values.setValue(packageId, 'status', status);
      if (course && section) {
        CoreEvents.trigger(
          CoreEvents.SECTION_STATUS_CHANGED,
          { courseId: course, sectionId: section },
          CoreSites.getCurrentSiteId(),
        );
      }
      return;
    }
    this.values.setValue(packageId, 'status', status);
  }
}
