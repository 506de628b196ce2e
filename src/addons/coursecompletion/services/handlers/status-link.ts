/*
 * Turns links to the completion report of the block into a visit to the completion page of the
 * app. The pattern picks out the links, isEnabled asks for one account whether the report can be
 * seen, and the action navigates within the site it is given. All read the ids from the link
 * through idOf, so they agree on what counts as missing.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_COURSECOMPLETION_PAGE_NAME } from '../../constants';

/**
 * An id of 0 is treated like a missing one: "12" gives 12, while "0", "abc" and no parameter give
 * undefined.
 */
const idOf = (param?: string): number | undefined => parseInt(param ?? '', 10) || undefined;

/** Opens links to the completion of a course. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionStatusLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonCourseCompletionStatusLinkHandler';
  /**
   * One of the two parameters is enough to match, so a link with just user=5 gets this far and is
   * then refused by isEnabled for want of a course.
   */
  override pattern = /\/blocks\/completionstatus\/details\.php.*([?&](course|user)=\d+)/;
  // of several accounts on a site, one may see the report and another may not
  override checkAllUsers = true;

  override async isEnabled(siteId: string, url: string, { course, user }: CoreContentLinksParams): Promise<boolean> {
    const courseId = idOf(course);
    if (!courseId) return false;
    const { AddonCourseCompletion } = await import('../coursecompletion');
    return AddonCourseCompletion.isPluginViewEnabledForUser(courseId, idOf(user), siteId);
  }

  override getActions(
    siteIds: string[],
    url: string,
    { course, user }: CoreContentLinksParams,
  ): CoreLinkHandlerAction[] {
    void [siteIds, url];
    return [
      {
        action: async (siteId) => {
          // A link without a user means the owner of the account it is opened with, hence the
          // lookup by the chosen siteId.
          const userId = idOf(user) ?? (await CoreSites.getSite(siteId)).getUserId();
          await CoreNavigator.navigateToSitePath(ADDON_COURSECOMPLETION_PAGE_NAME, {
            siteId,
            params: { courseId: idOf(course), userId },
          });
        },
      },
    ];
  }
}

export const AddonCourseCompletionStatusLinkHandler = makeSingletonProxy(AddonCourseCompletionStatusLinkHandlerService);
