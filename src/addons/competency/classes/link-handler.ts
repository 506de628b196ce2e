import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { allCompetenciesDisabled } from '../services/availability';

/** A page of the feature, with whom it is about. */
export interface AddonCompetencyLinkTarget {
  path: string;
  userId?: number;
}

/** Opens links to the pages of the feature. */
export abstract class AddonCompetencyLinkHandlerBase extends CoreContentLinksHandlerBase {
  override async isEnabled(siteId: string): Promise<boolean> {
    return !(await allCompetenciesDisabled(siteId));
  }

  override getActions(
    siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): CoreLinkHandlerAction[] {
    void [siteIds, url];
    return [
      {
        action: async (siteId) => {
          const target = this.getTarget(params, courseId);
          if (target)
            await CoreNavigator.navigateToSitePath(target.path, { siteId, params: { userId: target.userId } });
        },
      },
    ];
  }

  /** What a link leads to; nothing when it doesn't say enough. */
  protected abstract getTarget(
    params: CoreContentLinksParams,
    courseId?: number,
  ): AddonCompetencyLinkTarget | undefined;
}

export const readId = (param?: string): number | undefined => parseInt(param ?? '', 10) || undefined;
