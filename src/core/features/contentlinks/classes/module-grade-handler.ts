import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CorePath } from '@/core/singletons/path';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '../types';
import { CoreContentLinksHandlerBase, getLinkCourseId } from './base-handler';

/** Base of the handlers of links to a user's grade in an activity. */
export class CoreContentLinksModuleGradeHandler extends CoreContentLinksHandlerBase {
  /** Whether the app has a page for the work of other users. */
  canReview = false;
  /** Whether the type of the activity is sent to the site when its data are read. */
  useModNameToGetModule = false;

  /**
   * @param addon The name of the activity's add-on, such as "AddonModQuiz".
   * @param modName The name of its type, such as "quiz".
   */
  constructor(
    public addon: string,
    public modName: string,
  ) {
    super();
    this.pattern = new RegExp(`/mod/${modName}/grade\\.php.*[?&]id=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addon}`;
  }

  /** Opens the work of another user. */
  goToReview(
    url: string,
    params: CoreContentLinksParams,
    courseId: number | undefined,
    siteId: string,
  ): void | Promise<void> {
    // only activities that have such a page override this
    void [url, params, courseId, siteId];
  }

  override getActions(
    _siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]> {
    return [
      {
        action: async (siteId) => {
          const loading = await CoreDomUtils.showModalLoading();
          try {
            // not awaited, as the page that opens shows itself that it is loading
            void this.open(await CoreSites.getSite(siteId), url, params, getLinkCourseId(params, courseId));
          } finally {
            await loading.dismiss();
          }
        },
      },
    ];
  }

  private open(
    site: CoreSite,
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): void | Promise<unknown> {
    const siteId = site.getId();
    const { id, userid } = params;
    if (!userid || Number(userid) === site.getUserId()) {
      const modName = this.useModNameToGetModule ? this.modName : undefined;
      return CoreCourseHelper.navigateToModule(parseInt(id, 10), { courseId, modName, siteId });
    }
    if (this.canReview) return this.goToReview(url, params, courseId, siteId);
    return site.openInBrowserWithAutoLogin(CorePath.concatenatePaths(site.getURL(), url));
  }
}
