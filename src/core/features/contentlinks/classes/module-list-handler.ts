import { CoreNavigator } from '@/core/services/navigator';
import { Translate } from '@/core/singletons';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '../types';
import { CoreContentLinksHandlerBase } from './base-handler';

/** Base of the handlers of links that list all activities of one type in a course. */
export class CoreContentLinksModuleListHandler extends CoreContentLinksHandlerBase {
  /** The title of the page. By default, the name of the activities. */
  title = '';

  /**
   * @param addon The name of the activity's add-on, such as "AddonModQuiz".
   * @param modName The name of its type, such as "quiz".
   */
  constructor(
    public addon: string,
    public modName: string,
  ) {
    super();
    this.pattern = new RegExp(`/mod/${modName}/index\\.php.*[?&]id=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addon}`;
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    { id }: CoreContentLinksParams,
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]> {
    return [
      {
        action: (siteId) => {
          const params = { modName: this.modName, title: this.title || this.getActivitiesName() };
          return CoreNavigator.navigateToSitePath(`course/${id}/list-mod-type`, { params, siteId });
        },
      },
    ];
  }

  protected getActivitiesName(): string {
    return Translate.instant(`addon.mod_${this.modName}.modulenameplural`);
  }
}
