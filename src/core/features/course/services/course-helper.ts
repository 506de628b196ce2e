import { Injectable } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreNavigationOptions } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourse } from './course';

/** How to open an activity of which only an id is known. */
export interface CoreNavigateToModuleOptions {
  courseId?: number;
  sectionId?: number;
  /** Type of the activity, to ask the site for those of that type only. */
  modName?: string;
  /** Options for the activity's own page. */
  modNavOptions?: CoreNavigationOptions;
  siteId?: string;
}

/** What pages need to do with courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseHelperProvider {
  /** Opens a course of which only the id is known. */
  async getAndOpenCourse(courseId: number, params?: Record<string, unknown>, siteId?: string): Promise<void> {
    await CoreCourse.openCourse({ id: courseId }, { params, siteId });
  }

  /** Opens an activity by the id of its course module. */
  async navigateToModule(moduleId: number, options: CoreNavigateToModuleOptions = {}): Promise<void> {
    await this.openModule('core_course_get_course_module', { cmid: moduleId }, options);
  }

  /** Opens an activity by its own id. */
  async navigateToModuleByInstance(
    instanceId: number, modName: string, options: CoreNavigateToModuleOptions & { useModNameToGetModule?: boolean } = {},
  ): Promise<void> {
    await this.openModule('core_course_get_course_module_by_instance', { instance: instanceId, module: modName }, options);
  }

  private async openModule(name: string, params: object, { siteId, modNavOptions }: CoreNavigateToModuleOptions): Promise<void> {
    const loading = await CoreDomUtils.showModalLoading();
    try {
      const site = await CoreSites.getSite(siteId);
      const { cm: module } = await site.read<{ cm: { id: number; course: number; section: number } }>(name, { ...params });
      await this.getAndOpenCourse(module.course, { module, sectionId: module.section, modNavOptions }, siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    } finally {
      await loading.dismiss();
    }
  }
}

export const CoreCourseHelper = makeSingletonProxy(CoreCourseHelperProvider);
