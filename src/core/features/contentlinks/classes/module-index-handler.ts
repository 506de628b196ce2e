import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import type { CoreNavigationOptions, CoreNavigationParams } from '@/core/services/navigator';
import type { CoreContentLinksData, CoreContentLinksParams, CoreLinkHandlerAction } from '../types';
import { CoreContentLinksHandlerBase, getLinkCourseId } from './base-handler';

/** Base of the handlers of links to the main page of an activity. */
export class CoreContentLinksModuleIndexHandler extends CoreContentLinksHandlerBase {
  /** Whether the type of the activity is sent to the site when its data are read. */
  useModNameToGetModule = false;

  /**
   * @param addon The name of the activity's add-on, such as "AddonModQuiz".
   * @param modName The name of its type, such as "quiz".
   * @param instanceIdParam Name of the parameter with the activity's own id, which some links have instead of the
   * course module's "id".
   */
  constructor(
    public addon: string,
    public modName: string,
    public instanceIdParam?: string,
  ) {
    super();
    const names = instanceIdParam ? `(?:id|${instanceIdParam})` : 'id';
    this.pattern = new RegExp(`/mod/${modName}/view\\.php.*[?&]${names}=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addon}`;
  }

  /** Parameters for the activity's page. */
  getPageParams(url: string, params: CoreContentLinksParams, courseId?: number): CoreNavigationParams {
    void [url, params, courseId];
    return {};
  }

  /** Further options for opening the activity's page, when its parameters are not enough. */
  getModNavOptions(
    url: string,
    params: CoreContentLinksParams,
    siteId: string,
    courseId?: number,
  ): CoreNavigationOptions | undefined {
    void [url, params, siteId, courseId];
    return undefined;
  }

  override getActions(
    siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
    notification?: CoreContentLinksData,
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]> {
    const linkCourseId = getLinkCourseId(params, courseId);
    const instanceId = this.instanceIdParam && params[this.instanceIdParam];
    const { modName, useModNameToGetModule } = this;
    const optionsFor = (siteId: string) => ({
      courseId: linkCourseId,
      modNavOptions: this.getNavigationOptions(url, params, siteId, linkCourseId),
      siteId,
      isNews: !!notification,
    });

    return [
      {
        action: (siteId) =>
          instanceId
            ? CoreCourseHelper.navigateToModuleByInstance(parseInt(instanceId, 10), modName, {
                ...optionsFor(siteId),
                useModNameToGetModule,
              })
            : CoreCourseHelper.navigateToModule(parseInt(params['id'], 10), {
                ...optionsFor(siteId),
                modName: useModNameToGetModule ? modName : undefined,
              }),
      },
    ];
  }

  private getNavigationOptions(
    url: string,
    linkParams: CoreContentLinksParams,
    siteId: string,
    courseId?: number,
  ): CoreNavigationOptions | undefined {
    const options = this.getModNavOptions(url, linkParams, siteId, courseId);
    if (options) return options;

    const params = this.getPageParams(url, linkParams, courseId);
    return Object.keys(params).length ? { params } : undefined;
  }
}
