import { CoreCache } from '@/core/classes/cache';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreFilepoolFileAction } from '@/core/services/filepool/types';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';

/** What is remembered of an activity. */
interface ModuleValues {
  status: string;
  downloadable: boolean;
  downloadSize: CoreFileSizeSum;
  downloadedSize: number;
  courseId: number;
  sectionId: number;
}

/** What was worked out about activities of the current site. Pages ask for it all the time. */
export class CoreCourseStatusCache {
  private readonly values = new CoreCache();

  /** Keeps the values true while files come and go. */
  followEvents(): void {
    // other accounts of the same site have activities with the same ids
    const isCurrent = (siteId: string): boolean => siteId === CoreSites.getCurrentSiteId();

    CoreEvents.on(CoreEvents.LOGOUT, () => this.clear());
    CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ status, component, componentId, siteId }) => {
      if (isCurrent(siteId)) this.updateStatus(status, component, componentId);
    });
    CoreEvents.on(CoreEvents.COMPONENT_FILE_ACTION, ({ action, success, component, componentId, siteId }) => {
      const changesFiles = action === CoreFilepoolFileAction.DELETED || (action === CoreFilepoolFileAction.DOWNLOAD && success);
      if (changesFiles && isCurrent(siteId)) this.invalidate(component, componentId);
    });
  }

  /** @param ignoreInvalidate Whether a value that may be out of date will do. */
  get<Name extends keyof ModuleValues>(
    component: string, componentId: number, name: Name, ignoreInvalidate?: boolean,
  ): ModuleValues[Name] | undefined {
    return this.values.getValue<ModuleValues[Name]>(CoreFilepool.getPackageId(component, componentId), name, ignoreInvalidate);
  }

  /** @param siteId The site for which the value was worked out: it may no longer be the current one. */
  set<Name extends keyof ModuleValues>(
    siteId: string, component: string, componentId: number, name: Name, value: ModuleValues[Name],
  ): void {
    if (siteId === CoreSites.getCurrentSiteId()) this.values.setValue(CoreFilepool.getPackageId(component, componentId), name, value);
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

  /** Remembers the state of an activity. When it is another than before, the activity's section has changed, too. */
  updateStatus(status: string, component: string, componentId?: string | number, courseId?: number, sectionId?: number): void {
    const packageId = CoreFilepool.getPackageId(component, componentId);
    const known = this.values.getValue<string>(packageId, 'status', true);
    this.storeCourseAndSection(packageId, courseId, sectionId);

    if (known !== undefined && known !== status) {
      const [course, section] = ['courseId', 'sectionId'].map((name) => this.values.getValue<number>(packageId, name, true));
      this.values.invalidate(packageId); // sizes and the rest may be others now
      this.values.setValue(packageId, 'status', status);
      if (course && section) {
        CoreEvents.trigger(CoreEvents.SECTION_STATUS_CHANGED, { courseId: course, sectionId: section }, CoreSites.getCurrentSiteId());
      }
      return;
    }
    this.values.setValue(packageId, 'status', status);
  }
}
