/*
 * Supplies what handlers of activity types share: the data for an activity's entry in a course,
 * and the way to its page. The entry's action ends in `openActivityPage`, so a subclass that
 * overrides that method also changes what a tap does.
 */
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleHandler, CoreCourseModuleHandlerData } from '../services/course-module-delegate';
import type { CoreCourseModuleData } from '../types';

/** Base of the handlers that bring a type of activity to the app. */
export abstract class CoreModuleHandlerBase implements Partial<CoreCourseModuleHandler> {
  abstract name: string;
  abstract modName: string;
  pageName = '';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getData(...[module]: Parameters<CoreCourseModuleHandler['getData']>): Promise<CoreCourseModuleHandlerData> {
    return {
      icon: await this.getIconSrc(module, module.modicon),
      title: module.name,
      class: `addon-mod_${module.modname}-handler`,
      showDownloadButton: true,
      hasCustomCmListItem: false,
      action: (_event, tapped, courseId, options) => this.openActivityPage(tapped, courseId, options),
    };
  }

  async openActivityPage(
    module: CoreCourseModuleData,
    courseId: number,
    options: CoreNavigationOptions = {},
  ): Promise<void> {
    // Activities without a view have no page to open, so a tap does nothing.
    if (!CoreCourse.moduleHasView(module)) return;
    // `module` comes last and replaces one in the caller's parameters. With `pageName` "page",
    // course 5 and module 211, the path is `page/5/211`.
    const params = { ...options.params, module };
    await CoreNavigator.navigateToSitePath(`${this.pageName}/${courseId}/${module.id}`, { ...options, params });
  }

  getIconSrc(module?: CoreCourseModuleData, modicon?: string): Promise<string | undefined> | string | undefined {
    return module ? CoreCourse.getModuleIconSrc(module.modname, modicon) : modicon;
  }
}
