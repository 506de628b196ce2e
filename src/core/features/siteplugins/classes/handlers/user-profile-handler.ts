/*
 * Puts an entry on users' profiles and opens the plugin's page when it is tapped. Two checks
 * decide whether it applies: the one for the course goes through the base class and waits for an
 * announced init result, while the one for the user reads the result at hand. The tap passes the
 * course and the user on to the page.
 */
import {
  CoreUserDelegateService,
  type CoreUserBasicData,
  type CoreUserDelegateHandler,
  type CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../../types';
import { describeHandlerPage, getContentPath, toPageArgs } from '../plugin-page';
import { CoreSitePluginsCourseRestrictedHandler } from './course-restricted-handler';

/** An entry of users' profiles that opens a page of a plugin. */
export class CoreSitePluginsUserProfileHandler
  extends CoreSitePluginsCourseRestrictedHandler
  implements CoreUserDelegateHandler
{
  readonly priority: number;
  readonly type: string;

  constructor(
    name: string,
    private readonly title: string,
    private readonly plugin: CoreSitePluginsPlugin,
    handlerSchema: CoreSitePluginsHandlerData,
    initResult: CoreSitePluginsContent | null,
  ) {
    super(name, handlerSchema, initResult);
    const { TYPE_COMMUNICATION, TYPE_NEW_PAGE } = CoreUserDelegateService;
    this.priority = handlerSchema.priority ?? 0;
    // Any other type, a missing one included, becomes an entry that opens a new page.
    this.type = handlerSchema.type === TYPE_COMMUNICATION ? TYPE_COMMUNICATION : TYPE_NEW_PAGE;
  }

  isEnabledForContext(_context: CoreUserHandlerContext, courseId = 0): Promise<boolean> {
    // Without a course, the check is made with course id 0.
    return this.isForCourse(courseId);
  }

  async isEnabledForUser({ id }: CoreUserBasicData): Promise<boolean> {
    return CoreSitePlugins.isHandlerEnabledForUser(
      id,
      this.handlerSchema.restricttocurrentuser,
      this.initResult?.restrict,
    );
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    const { title, plugin, handlerSchema } = this;
    const { icon, class: cssClass } = handlerSchema.displaydata ?? {};
    return {
      title,
      icon,
      class: cssClass,
      action: (event, { id }, _context, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        const args = { courseid: courseId, userid: id };
        // The init result is read at the time of the tap, not when the entry was built, because
        // setInitResult may have replaced it since.
        const { params } = describeHandlerPage(plugin, title, handlerSchema, this.initResult);
        // What toPageArgs gives is spread last, so it wins over params of the same name.
        void CoreNavigator.navigateToSitePath(getContentPath(plugin.component, handlerSchema.method ?? '', args), {
          params: { ...params, ...toPageArgs(args) },
        });
      },
    };
  }
}
