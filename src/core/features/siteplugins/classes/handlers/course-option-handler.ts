/*
 * Adds a tab to courses and prepares its content for offline use. Whether a course gets the tab is
 * decided by the base class, which waits while a new init result is on its way.
 */
import type {
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse } from '@/core/features/course/types';
import { SITE_PLUGINS_PAGE } from '../../constants';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { CoreSitePluginsCourseRestrictedHandler } from './course-restricted-handler';

/** A tab of courses that shows what a plugin answers. */
export class CoreSitePluginsCourseOptionHandler
  extends CoreSitePluginsCourseRestrictedHandler
  implements CoreCourseOptionsHandler
{
  readonly priority: number;

  constructor(
    name: string,
    private readonly title: string,
    private readonly plugin: CoreSitePluginsPlugin,
    handlerSchema: CoreSitePluginsHandlerData,
    initResult: CoreSitePluginsContent | null,
  ) {
    super(name, handlerSchema, initResult);
    // Zero applies only when the schema gives no priority.
    this.priority = handlerSchema.priority ?? 0;
  }

  isEnabledForCourse(courseId: number): Promise<boolean> {
    return this.isForCourse(courseId);
  }

  getDisplayData(): CoreCourseOptionsHandlerData {
    // The path ends in the handler's name, which is unique among all plugins, so two tabs can't
    // share a path.
    return {
      title: this.title,
      class: this.handlerSchema.displaydata?.class,
      page: `${SITE_PLUGINS_PAGE}/${this.name}`,
    };
  }

  async prefetch({ id }: CoreCourseAnyCourse): Promise<void> {
    // The undefined stands where an activity would go, as a tab belongs to the whole course.
    await CoreSitePlugins.prefetchFunctions(
      this.plugin.component,
      { courseid: id },
      this.handlerSchema,
      id,
      undefined,
      true,
    );
  }
}
